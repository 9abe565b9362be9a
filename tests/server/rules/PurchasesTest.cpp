// Real money: the store's receipts.
#include "common/records/PurchaseRecords.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

class PurchasesTest : public NewPlayerTest {
protected:
    EErrorCode Verify(Client& buyer, const PurchaseVerifyRequest& request) {
        return StatusOf<PurchaseVerifyResponse>(buyer, "ShopOrderVerify", request);
    }

    const PurchaseVerifyRequest genuine{
        .identifierId = "lanecrest.cash.60",
        .receipt = engine::WriteJson(PurchaseData{"order+1", "game", "lanecrest.cash.60"}),
        .transactionId = "order+1",
        .type = PurchaseType::Cash,
        .productId = "21"};
};

TEST_F(PurchasesTest, NeedAGenuineReceipt) {
    EXPECT_EQ(Verify(client, genuine), EErrorCode::OrderVerifyFailed) << "nobody vouches for it";
    OpenWithStore();
    PurchaseVerifyRequest unreadable = genuine, otherOrder = genuine, dearerProduct = genuine,
                          noProduct = genuine;
    unreadable.receipt = "{";
    otherOrder.transactionId = "order+2";
    dearerProduct.identifierId = "lanecrest.cash.8400";
    noProduct.identifierId = "free";
    for (const auto& forged : {unreadable, otherOrder, dearerProduct, noProduct})
        EXPECT_EQ(Verify(client, forged), EErrorCode::OrderVerifyFailed) << forged.identifierId;
    PurchaseVerifyRequest dearerOffer = genuine;
    dearerOffer.productId = "26";
    EXPECT_EQ(Verify(client, dearerOffer), EErrorCode::ProductNotFound);
    EXPECT_EQ(Verify(client, genuine), EErrorCode::None);
}

TEST_F(PurchasesTest, AreDeliveredOnceToOnePlayer) {
    OpenWithStore();
    EXPECT_EQ(Verify(client, genuine), EErrorCode::None);
    EXPECT_EQ(Owned(client).cash, me.cash + 60);
    Client other = SignedIn("other");
    for (Client* buyer : {&client, &other})
        EXPECT_EQ(Verify(*buyer, genuine), EErrorCode::OrderAlreadyVerified);
    EXPECT_EQ(SignIn(client).data->consumeMoney, 99); // cents
}

}

}
