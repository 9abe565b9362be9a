#include "engine/physics/PhysicsWorld.h"

#include "engine/base/Guard.h"

#include <BulletCollision/CollisionDispatch/btManifoldResult.h>
#include <btBulletDynamicsCommon.h>
#include <deque>

namespace engine {

namespace {

// Bullet's tolerances are absolute and meant for larger things than pins: its lengths are ten times ours.
constexpr float kScale = 10;
// A step is taken in so many parts that nothing gets further in one of them. Otherwise bodies would be found
// deep in each other, and how deep would decide which way they take: some speeds would be luckier.
constexpr float kFurthestInPart = 0.013f; // metres
constexpr int kFewestParts = 4, kMostParts = 16;
constexpr float kCylinderMargin = 0.004f, kBoxMargin = 0.001f; // metres by which Bullet rounds their edges
constexpr float kTouching = 0.0005f;                           // metres between bodies that touch

constexpr int kMovable = 1, kSurroundings = 2; // Bullet's collision groups

btVector3 ToBullet(Vec3 v) { return {v.x * kScale, v.y * kScale, v.z * kScale}; }
Vec3 FromBullet(const btVector3& v) { return Vec3{v.x(), v.y(), v.z()} / kScale; }

std::unique_ptr<btCollisionShape> MakeShape(const PhysicsShape& shape) {
    const btVector3 half = ToBullet(shape.size * 0.5f);
    if (shape.kind == PhysicsShape::Kind::Sphere) return std::make_unique<btSphereShape>(half.x());
    if (shape.kind == PhysicsShape::Kind::Box) {
        auto box = std::make_unique<btBoxShape>(half);
        box->setMargin(std::min(kBoxMargin * kScale, half[half.minAxis()]));
        return box;
    }
    auto cylinder = std::make_unique<btCylinderShape>(half);
    cylinder->setMargin(kCylinderMargin * kScale);
    return cylinder;
}

Vec3 MiddleOf(const std::vector<PhysicsShape>& shapes) {
    if (shapes.empty()) return {};
    Vec3 low = Vec3::One() * 1e9f, high = low * -1;
    for (const PhysicsShape& shape : shapes) {
        const Vec3 half = shape.size * 0.5f, a = shape.center - half, b = shape.center + half;
        low = {std::min(low.x, a.x), std::min(low.y, a.y), std::min(low.z, a.z)};
        high = {std::max(high.x, b.x), std::max(high.y, b.y), std::max(high.z, b.z)};
    }
    return (low + high) * 0.5f;
}

// Whether the body's upward axis leans that far: the bounds are cosines, 1 when it stands, 0 when it lies.
// Balls lean at random as they roll, which does no harm: they have no rolling friction, and rarely rest.
bool Leans(const btRigidBody& body, float most, float least) {
    const float upright = std::abs(body.getWorldTransform().getBasis().getColumn(1).y());
    return upright > most && upright < least;
}

}

struct PhysicsBody::Data {
    PhysicsWorld::Data& world;
    PhysicsBody& self;
    std::uint32_t number; // in order of creation
    std::size_t tag = 0;  // index into the world's tags

    // ---- as it was set
    std::vector<PhysicsShape> shapes;
    float mass = 0, bounce = 0;
    std::optional<Vec3> givenCenter, givenInertia;
    bool isKinematic = false, isTrigger = false, canSleep = true;
    Vec3 force; // for the next step

    // ---- as Bullet has it
    Vec3 center; // of mass, from the body's own origin: Bullet's places are those of the centre
    std::vector<std::unique_ptr<btCollisionShape>> parts;
    std::unique_ptr<btCompoundShape> compound; // unless a single part will do
    std::unique_ptr<btRigidBody> rigid;
    btTransform boundedPlace; // where the search for pairs that may touch knows it

    // ---- moved by code
    bool isCarried = false;  // a kinematic one that was moved: it pushes nothing
    bool canSweep = false;   // surroundings that have ever swept, and so never get a mass
    bool isSweeping = false; // gets to sweepEnd during the next step, or is on the way
    btTransform sweepStart, sweepEnd;

    bool IsSurroundings() const { return mass <= 0; }
    bool IsMovedByCode() const { return IsSurroundings() || isKinematic; }
    btTransform CenterPlace(Vec3 position, const Quat& rotation) const;
    void PutCenterAt(const btTransform& place);
    // Each of these three calls the next: a setter only needs the first that it concerns.
    void BuildShape();
    void ApplyMass();
    void ApplyFlags();
    void SetAwake(bool isAwake);
    void EnterWorld();
    void LeaveWorld();
};

struct PhysicsWorld::Data {
    struct Pair { // what holds between bodies of two tags
        float friction = 0.2f, rolling = 0;
        bool isIgnored = false;
    };

    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld world{&dispatcher, &broadphase, &solver, &configuration};

    std::vector<PhysicsBody::Data*> bodies; // the active ones, in order of creation
    std::uint32_t nextNumber = 0;
    std::deque<std::string> tags{""};                           // which don't move: Tag gives them out
    std::vector<std::vector<Pair>> pairs{std::vector<Pair>(1)}; // of each tag with those up to itself

    std::vector<std::uint64_t> touching, touchedBefore; // pairs of body numbers, sorted
    std::vector<PhysicsContact> begun;                  // since they were last told
    bool isStepping = false;

    // ---- what Bullet asks while it steps
    static PhysicsBody::Data& BodyOf(const btCollisionObject* object) {
        return *static_cast<PhysicsBody::Data*>(object->getUserPointer());
    }
    static const Pair& PairOf(const btCollisionObject* a, const btCollisionObject* b) {
        return BodyOf(a).world.PairOfTags(BodyOf(a).tag, BodyOf(b).tag);
    }
    static float FrictionOf(const btCollisionObject* a, const btCollisionObject* b) {
        return PairOf(a, b).friction;
    }
    static float RollingFrictionOf(const btCollisionObject* a, const btCollisionObject* b);
    static float BounceOf(const btCollisionObject* a, const btCollisionObject* b) {
        return BodyOf(a).bounce * BodyOf(b).bounce;
    }
    static void CollideUnlessIgnored(btBroadphasePair& pair, btCollisionDispatcher& dispatcher,
                                     const btDispatcherInfo& info);

    // ---- tags
    std::size_t TagNumber(std::string_view tag);
    Pair& PairOfTags(std::size_t a, std::size_t b) { return pairs[std::max(a, b)][std::min(a, b)]; }

    // ---- the parts of a step
    enum class Whose { Sleeping, All };
    void UpdateBounds(Whose whose);
    int PartCount(float seconds) const;
    void BeginSweeps();
    void Sweep(int part, int parts, float seconds);
    void ApplyForces();
    void CollectContacts();
    bool IsBegun(const PhysicsBody::Data& first, const PhysicsBody::Data& second) const;
    void KeepLeaningAwake();
};

// ---- what holds between bodies of two tags

void PhysicsWorld::Data::CollideUnlessIgnored(btBroadphasePair& pair, btCollisionDispatcher& dispatcher,
                                              const btDispatcherInfo& info) {
    const auto objectOf = [](const btBroadphaseProxy* proxy) {
        return static_cast<const btCollisionObject*>(proxy->m_clientObject);
    };
    if (!PairOf(objectOf(pair.m_pProxy0), objectOf(pair.m_pProxy1)).isIgnored)
        btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);
}

float PhysicsWorld::Data::RollingFrictionOf(const btCollisionObject* a, const btCollisionObject* b) {
    const PhysicsBody::Data& movable = BodyOf(a).IsSurroundings() ? BodyOf(b) : BodyOf(a);
    // A body that leans on the edge of its foot must rock back or fall, so nothing holds it there.
    const bool isOnEdge = Leans(*movable.rigid, 0.5f, 0.9925f); // by 60 to 7 degrees
    return isOnEdge ? 0 : PairOf(a, b).rolling * kScale;
}

std::size_t PhysicsWorld::Data::TagNumber(std::string_view tag) {
    const auto found = std::ranges::find(tags, tag);
    if (found != tags.end()) return std::size_t(found - tags.begin());
    tags.emplace_back(tag);
    pairs.emplace_back(tags.size());
    return tags.size() - 1;
}

void PhysicsWorld::SetFriction(std::string_view tag, std::string_view otherTag, float friction,
                               float rolling) {
    Data::Pair& pair = data->PairOfTags(data->TagNumber(tag), data->TagNumber(otherTag));
    pair.friction = friction;
    pair.rolling = rolling;
}

void PhysicsWorld::IgnoreContacts(std::string_view tag, std::string_view otherTag) {
    data->PairOfTags(data->TagNumber(tag), data->TagNumber(otherTag)).isIgnored = true;
}

// ---- the world

PhysicsWorld::PhysicsWorld() : data(std::make_unique<Data>()) {
    [[maybe_unused]] static const bool areGlobalsSet = [] { // Bullet has them once for all worlds
        gDeactivationTime = 0.3f;
        gCalculateCombinedFrictionCallback = &Data::FrictionOf;
        gCalculateCombinedRestitutionCallback = &Data::BounceOf;
        gCalculateCombinedRollingFrictionCallback = &Data::RollingFrictionOf;
        gCalculateCombinedSpinningFrictionCallback = &Data::RollingFrictionOf;
        return true;
    }();
    btDiscreteDynamicsWorld& world = data->world;
    world.setGravity(ToBullet(Gravity()));
    world.setForceUpdateAllAabbs(false); // see UpdateBounds
    data->dispatcher.setNearCallback(&Data::CollideUnlessIgnored);
    world.getDispatchInfo().m_deterministicOverlappingPairs = true;
    btContactSolverInfo& solver = world.getSolverInfo();
    solver.m_numIterations = 10;
    solver.m_splitImpulse = true;
    solver.m_splitImpulsePenetrationThreshold = 0;
    solver.m_restitutionVelocityThreshold = 0.2f * kScale;
    solver.m_solverMode = SOLVER_SIMD | SOLVER_USE_WARMSTARTING | SOLVER_USE_2_FRICTION_DIRECTIONS;
}

PhysicsWorld::~PhysicsWorld() = default;

void PhysicsWorld::Step(float seconds) {
    if (data->isStepping) throw Fault("physics stepped from one of its own contacts");
    struct Stepping {
        Data& data;
        explicit Stepping(Data& data) : data(data) { data.isStepping = true; }
        ~Stepping() { // also when a receiver of contacts throws
            data.isStepping = false;
            data.begun.clear();
        }
    } stepping(*data);

    data->UpdateBounds(Data::Whose::Sleeping);
    const int parts = data->PartCount(seconds);
    data->BeginSweeps();
    for (int part = 1; part <= parts; part++) {
        data->Sweep(part, parts, seconds);
        data->ApplyForces();
        data->world.stepSimulation(seconds / float(parts), 0);
        data->CollectContacts();
        data->KeepLeaningAwake();
        TellContacts();
    }
    for (PhysicsBody::Data* body : data->bodies) {
        body->force = {};
        body->boundedPlace = body->rigid->getWorldTransform();
    }
}

void PhysicsWorld::TellContacts() {
    for (std::size_t i = 0; i < data->begun.size(); i++) {
        const PhysicsContact contact = data->begun[i];
        // An earlier receiver may have destroyed one.
        const bool areBothAlive = contact.first && contact.second;
        if (onContact && areBothAlive) onContact(contact);
    }
    data->begun.clear();
}

void PhysicsWorld::Restart() {
    const std::vector<PhysicsBody::Data*> all = data->bodies;
    for (PhysicsBody::Data* body : all) body->LeaveWorld();
    data->broadphase.resetPool(&data->dispatcher);
    data->solver.reset();
    data->touching.clear();
    for (PhysicsBody::Data* body : all) {
        body->rigid->setDeactivationTime(0);
        body->EnterWorld();
    }
}

PhysicsWorld::Hit PhysicsWorld::Raycast(Vec3 from, Vec3 to) {
    struct Nearest : btCollisionWorld::ClosestRayResultCallback {
        using ClosestRayResultCallback::ClosestRayResultCallback;
        bool needsCollision(btBroadphaseProxy* proxy) const override {
            return !Data::BodyOf(static_cast<btCollisionObject*>(proxy->m_clientObject)).isTrigger;
        }
    } nearest(ToBullet(from), ToBullet(to));
    data->UpdateBounds(Data::Whose::All);
    data->world.rayTest(nearest.m_rayFromWorld, nearest.m_rayToWorld, nearest);
    if (!nearest.hasHit()) return {};
    return {&Data::BodyOf(nearest.m_collisionObject).self, FromBullet(nearest.m_hitPointWorld)};
}

// ---- the parts of a step

// Tells the search for pairs that may touch where bodies are now. Bullet does so by itself in each step, for
// those that are awake. The others only need it when they were moved by hand, and not when they were moved
// back: that must leave no trace.
void PhysicsWorld::Data::UpdateBounds(Whose whose) {
    for (PhysicsBody::Data* body : bodies) {
        if (whose == Whose::Sleeping && body->rigid->isActive()) continue;
        if (body->rigid->getWorldTransform() == body->boundedPlace) continue;
        body->boundedPlace = body->rigid->getWorldTransform();
        world.updateSingleAabb(body->rigid.get());
    }
}

int PhysicsWorld::Data::PartCount(float seconds) const {
    float fastest = 0; // metres a second
    for (const PhysicsBody::Data* body : bodies)
        if (!body->IsMovedByCode() && body->rigid->isActive())
            fastest = std::max(fastest, body->rigid->getLinearVelocity().length() / kScale);
    return std::clamp(int(std::ceil(fastest * seconds / kFurthestInPart)), kFewestParts, kMostParts);
}

void PhysicsWorld::Data::BeginSweeps() {
    for (PhysicsBody::Data* body : bodies) {
        if (!body->canSweep) continue;
        body->sweepStart = body->rigid->getWorldTransform();
        body->SetAwake(body->isSweeping);
    }
}

void PhysicsWorld::Data::Sweep(int part, int parts, float seconds) {
    for (PhysicsBody::Data* body : bodies) {
        if (!body->isSweeping) continue;
        btTransform place = body->sweepEnd;
        if (part < parts) {
            btVector3 linear, angular;
            btTransformUtil::calculateVelocity(body->sweepStart, body->sweepEnd, seconds, linear, angular);
            btTransformUtil::integrateTransform(body->sweepStart, linear, angular,
                                                seconds * float(part) / float(parts), place);
        } else {
            body->isSweeping = false;
        }
        body->rigid->setWorldTransform(place); // its velocity follows from the place before
    }
}

void PhysicsWorld::Data::ApplyForces() {
    for (PhysicsBody::Data* body : bodies)
        if (body->force != Vec3{}) body->rigid->applyCentralForce(ToBullet(body->force));
}

// Null when the two bodies are only near to each other.
static const btManifoldPoint* FindTouchingPoint(const btPersistentManifold& manifold) {
    for (int i = 0; i < manifold.getNumContacts(); i++) {
        const btManifoldPoint& point = manifold.getContactPoint(i);
        if (point.getDistance() <= kTouching * kScale || point.m_appliedImpulse > 0) return &point;
    }
    return nullptr;
}

void PhysicsWorld::Data::CollectContacts() {
    touchedBefore.swap(touching);
    touching.clear();
    for (int i = 0; i < dispatcher.getNumManifolds(); i++) {
        const btPersistentManifold& manifold = *dispatcher.getManifoldByIndexInternal(i);
        const btManifoldPoint* point = FindTouchingPoint(manifold);
        if (!point) continue;
        const PhysicsBody::Data& first = BodyOf(manifold.getBody0());
        const PhysicsBody::Data& second = BodyOf(manifold.getBody1());
        const auto [low, high] = std::minmax(first.number, second.number);
        const std::uint64_t pair = std::uint64_t(high) << 32 | low;
        touching.push_back(pair);
        if (std::ranges::binary_search(touchedBefore, pair)) continue;
        const bool hasTrigger = first.isTrigger || second.isTrigger;
        if (!hasTrigger && first.IsMovedByCode() && second.IsMovedByCode()) continue;
        if (IsBegun(first, second)) continue; // bodies of several pieces may touch more than once
        begun.push_back({&first.self, &second.self, FromBullet(point->getPositionWorldOnA()), hasTrigger});
    }
    std::ranges::sort(touching);
}

bool PhysicsWorld::Data::IsBegun(const PhysicsBody::Data& first, const PhysicsBody::Data& second) const {
    return std::ranges::any_of(begun, [&](const PhysicsContact& contact) {
        return (contact.first == &first.self && contact.second == &second.self) ||
               (contact.first == &second.self && contact.second == &first.self);
    });
}

// What leans is about to move, however slowly.
void PhysicsWorld::Data::KeepLeaningAwake() {
    for (PhysicsBody::Data* body : bodies) {
        if (body->IsMovedByCode() || !body->rigid->isActive()) continue;
        const bool isAboutToFall = Leans(*body->rigid, 0.9f, 0.9995f); // by 26 to 2 degrees
        if (isAboutToFall) body->rigid->setDeactivationTime(0);
    }
}

// ---- bodies

PhysicsBody::PhysicsBody(PhysicsWorld& world, std::vector<PhysicsShape> shapes, float mass)
    : data(new Data{*world.data, *this, world.data->nextNumber++}) {
    data->mass = mass;
    data->shapes = std::move(shapes);
    data->rigid =
        std::make_unique<btRigidBody>(btRigidBody::btRigidBodyConstructionInfo(0, nullptr, nullptr));
    btRigidBody& rigid = *data->rigid;
    rigid.setUserPointer(data.get());
    rigid.setDamping(0, 0.05f);
    rigid.setSleepingThresholds(0.1f * kScale, 0.4f);
    data->BuildShape();
    data->PutCenterAt(data->CenterPlace({}, {}));
    data->EnterWorld();
}

PhysicsBody::~PhysicsBody() {
    SetActive(false);
    for (PhysicsContact& contact : data->world.begun) {
        if (contact.first == this) contact.first = nullptr;
        if (contact.second == this) contact.second = nullptr;
    }
}

void PhysicsBody::Data::EnterWorld() {
    world.bodies.insert(std::ranges::upper_bound(world.bodies, number, {}, &Data::number), this);
    if (IsSurroundings())
        world.world.addRigidBody(rigid.get(), kSurroundings, kMovable);
    else
        world.world.addRigidBody(rigid.get(), kMovable, kMovable | kSurroundings);
    boundedPlace = rigid->getWorldTransform();
}

void PhysicsBody::Data::LeaveWorld() {
    world.world.removeRigidBody(rigid.get());
    std::erase(world.bodies, this);
    force = {};
}

void PhysicsBody::Data::BuildShape() {
    compound.reset();
    parts.clear();
    for (const PhysicsShape& shape : shapes) parts.push_back(MakeShape(shape));
    center = givenCenter.value_or(MiddleOf(shapes));
    const bool isSimple = shapes.size() == 1 && shapes[0].center == center;
    if (isSimple) {
        rigid->setCollisionShape(parts[0].get());
    } else {
        compound = std::make_unique<btCompoundShape>(shapes.size() > 1, int(shapes.size()));
        for (std::size_t i = 0; i < shapes.size(); i++)
            compound->addChildShape(
                btTransform(btQuaternion::getIdentity(), ToBullet(shapes[i].center - center)),
                parts[i].get());
        rigid->setCollisionShape(compound.get());
    }
    ApplyMass();
}

void PhysicsBody::Data::ApplyMass() {
    btVector3 moments(0, 0, 0);
    if (givenInertia)
        moments = ToBullet(*givenInertia) * kScale * mass; // a length squared
    else if (!IsSurroundings() && !shapes.empty())
        rigid->getCollisionShape()->calculateLocalInertia(mass, moments);
    rigid->setMassProps(std::max(mass, 0.f), moments);
    rigid->updateInertiaTensor();
    ApplyFlags();
}

void PhysicsBody::Data::ApplyFlags() {
    int flags = 0;
    if (isKinematic || canSweep)
        flags |= btCollisionObject::CF_KINEMATIC_OBJECT;
    else if (IsSurroundings())
        flags |= btCollisionObject::CF_STATIC_OBJECT;
    // What is carried along a recorded path is heard by the others, but must not wake or push them.
    if (isTrigger || isCarried) flags |= btCollisionObject::CF_NO_CONTACT_RESPONSE;
    rigid->setCollisionFlags(flags);
    // The flags alone don't hold what is moved by code.
    const btVector3 mayMove = IsMovedByCode() ? btVector3(0, 0, 0) : btVector3(1, 1, 1);
    rigid->setLinearFactor(mayMove);
    rigid->setAngularFactor(mayMove);
}

void PhysicsBody::Data::SetAwake(bool isAwake) {
    const int awakeState = canSleep ? ACTIVE_TAG : DISABLE_DEACTIVATION;
    rigid->forceActivationState(isAwake ? awakeState : ISLAND_SLEEPING);
    rigid->setDeactivationTime(0);
}

// Where the centre of mass is when the body is there.
btTransform PhysicsBody::Data::CenterPlace(Vec3 position, const Quat& q) const {
    btTransform place(btQuaternion(q.x, q.y, q.z, q.w), ToBullet(position));
    place.setOrigin(place * ToBullet(center));
    return place;
}

void PhysicsBody::Data::PutCenterAt(const btTransform& place) {
    rigid->setWorldTransform(place);
    rigid->setInterpolationWorldTransform(place);
    rigid->updateInertiaTensor(); // it may be hit before its first step
    isSweeping = false;
    if (!isKinematic || isCarried) return;
    isCarried = true;
    ApplyFlags();
}

// ---- what a body is

const std::string& PhysicsBody::Tag() const { return data->world.tags[data->tag]; }
void PhysicsBody::SetTag(std::string_view tag) { data->tag = data->world.TagNumber(tag); }

bool PhysicsBody::IsActive() const { return data->rigid->isInWorld(); }

void PhysicsBody::SetActive(bool active) {
    if (active == IsActive()) return;
    if (active)
        data->EnterWorld();
    else
        data->LeaveWorld();
}

void PhysicsBody::SetShapes(std::vector<PhysicsShape> shapes) {
    const Vec3 position = Position();
    const Quat rotation = Rotation();
    const bool wasActive = IsActive();
    SetActive(false);
    data->shapes = std::move(shapes);
    data->BuildShape();
    data->PutCenterAt(data->CenterPlace(position, rotation));
    SetActive(wasActive);
}

void PhysicsBody::SetBounce(float bounce) { data->bounce = bounce; }

float PhysicsBody::Mass() const { return data->mass; }

void PhysicsBody::SetMass(float mass) {
    if (mass > 0 && data->canSweep) throw Fault("surroundings that sweep can't get a mass");
    const bool changesGroup = IsActive() && (mass <= 0) != data->IsSurroundings();
    if (changesGroup) data->LeaveWorld();
    data->mass = mass;
    data->ApplyMass();
    if (changesGroup) data->EnterWorld();
}

void PhysicsBody::SetCenterOfMass(std::optional<Vec3> center) {
    if (data->givenCenter == center) return;
    data->givenCenter = center;
    SetShapes(std::move(data->shapes));
}

void PhysicsBody::SetInertia(std::optional<Vec3> inertiaPerMass) {
    data->givenInertia = inertiaPerMass;
    data->ApplyMass();
}

// ---- where it is

Vec3 PhysicsBody::Position() const {
    return FromBullet(data->rigid->getWorldTransform() * ToBullet(-data->center));
}

Quat PhysicsBody::Rotation() const {
    btQuaternion q = data->rigid->getWorldTransform().getRotation();
    return {q.x(), q.y(), q.z(), q.w()};
}

void PhysicsBody::MoveTo(Vec3 position, const Quat& rotation) {
    data->PutCenterAt(data->CenterPlace(position, rotation));
}

PhysicsPose PhysicsBody::Pose() const {
    const btTransform& place = data->rigid->getWorldTransform();
    PhysicsPose pose;
    for (int row = 0; row < 3; row++) {
        std::copy_n(&place.getBasis()[row][0], 3, pose.numbers + row * 3);
        pose.numbers[9 + row] = place.getOrigin()[row];
    }
    return pose;
}

void PhysicsBody::SetPose(const PhysicsPose& pose) {
    const float* n = pose.numbers;
    btMatrix3x3 basis(n[0], n[1], n[2], n[3], n[4], n[5], n[6], n[7], n[8]);
    data->PutCenterAt(btTransform(basis, btVector3(n[9], n[10], n[11])));
}

void PhysicsBody::SweepTo(Vec3 position, const Quat& rotation) {
    if (!data->IsSurroundings()) throw Fault("only surroundings can sweep");
    data->sweepEnd = data->CenterPlace(position, rotation);
    data->isSweeping = true;
    if (data->canSweep) return;
    data->canSweep = true;
    data->ApplyFlags();
}

// ---- how it moves

Vec3 PhysicsBody::Velocity() const { return FromBullet(data->rigid->getLinearVelocity()); }

void PhysicsBody::SetVelocity(Vec3 velocity) {
    data->rigid->setLinearVelocity(ToBullet(velocity));
    if (velocity != Vec3{} && IsAsleep()) Wake();
}

Vec3 PhysicsBody::AngularVelocity() const {
    const btVector3& velocity = data->rigid->getAngularVelocity();
    return {velocity.x(), velocity.y(), velocity.z()};
}

void PhysicsBody::SetAngularVelocity(Vec3 velocity) {
    data->rigid->setAngularVelocity({velocity.x, velocity.y, velocity.z});
    if (velocity != Vec3{} && IsAsleep()) Wake();
}

void PhysicsBody::AddForce(Vec3 force) {
    if (!IsActive()) return;
    data->force += force;
    if (force != Vec3{} && IsAsleep()) Wake();
}

bool PhysicsBody::IsKinematic() const { return data->isKinematic; }

void PhysicsBody::SetKinematic(bool kinematic) {
    if (data->isKinematic == kinematic) return;
    data->isKinematic = kinematic;
    data->isCarried = false;
    data->ApplyFlags();
}

bool PhysicsBody::IsTrigger() const { return data->isTrigger; }

void PhysicsBody::SetTrigger(bool trigger) {
    data->isTrigger = trigger;
    data->ApplyFlags();
}

bool PhysicsBody::IsAsleep() const { return !data->rigid->isActive(); }
void PhysicsBody::Sleep() { data->SetAwake(false); }
void PhysicsBody::Wake() { data->SetAwake(true); }

void PhysicsBody::SetCanSleep(bool canSleep) {
    data->canSleep = canSleep;
    if (!IsAsleep()) Wake();
}

}
