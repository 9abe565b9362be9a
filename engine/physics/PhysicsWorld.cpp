#include "engine/physics/PhysicsWorld.h"

#include "engine/base/Guard.h"

#include <BulletCollision/CollisionDispatch/btManifoldResult.h>
#include <btBulletDynamicsCommon.h>

namespace engine {

namespace {

// The solver's tolerances are absolute and meant for larger things than pins: it works on lengths ten times
// ours.
constexpr float kScale = 10;
// A step is taken in so many parts that nothing gets further in one of them: otherwise the place where it
// happens to be when it is found in another body decides about the way that both take, and some speeds are
// luckier than others.
constexpr float kFurthest = 0.013f;
constexpr int kFewestParts = 4, kMostParts = 16;
constexpr float kCylinderMargin = 0.004f, kBoxMargin = 0.001f;
constexpr float kTouching = 0.0005f; // gap that still counts as a contact

constexpr int kMovable = 1, kSurroundings = 2; // collision groups

btVector3 ToBullet(Vec3 v) { return {v.x * kScale, v.y * kScale, v.z * kScale}; }
Vec3 FromBullet(const btVector3& v) { return Vec3{v.x(), v.y(), v.z()} / kScale; }

std::unique_ptr<btCollisionShape> MakeShape(const PhysicsShape& shape) {
    btVector3 half = ToBullet(shape.size * 0.5f);
    std::unique_ptr<btCollisionShape> made;
    switch (shape.kind) {
    case PhysicsShape::Kind::Sphere:
        return std::make_unique<btSphereShape>(half.x());
    case PhysicsShape::Kind::Box:
        made = std::make_unique<btBoxShape>(half);
        made->setMargin(std::min(kBoxMargin * kScale, half[half.minAxis()]));
        break;
    case PhysicsShape::Kind::Cylinder:
        made = std::make_unique<btCylinderShape>(half);
        made->setMargin(kCylinderMargin * kScale);
        break;
    }
    return made;
}

// How far the body's upright axis points up or down.
float Uprightness(const btRigidBody& body) {
    return std::abs(body.getWorldTransform().getBasis().getColumn(1).y());
}

}

struct PhysicsBody::Data {
    PhysicsWorld::Data& world;
    PhysicsBody& self;
    std::uint32_t number; // in order of creation
    int tag = 0;
    bool kinematic = false, trigger = false, canSleep = true;
    bool carried = false;  // moved by hand since it is kinematic
    bool sweeps = false;   // surroundings that move
    bool sweeping = false; // during this step
    float mass = 0, bounce = 0;
    std::optional<Vec3> givenCenter, inertia;
    Vec3 center, force;

    std::vector<PhysicsShape> shapes;
    std::vector<std::unique_ptr<btCollisionShape>> parts;
    std::unique_ptr<btCompoundShape> compound;
    std::unique_ptr<btRigidBody> rigid;
    btTransform bounded; // the place that the broad phase knows
    btTransform sweepStart, sweepEnd;

    bool IsSurroundings() const { return mass <= 0; }
    bool IsDriven() const { return IsSurroundings() || kinematic; }
    btTransform Placed(Vec3 position, const Quat& q) const;
    void Place(const btTransform& place);
    void BuildShape();
    void ApplyMass();
    void ApplyFlags();
    void ApplyAwake(bool awake);
    void Enter();
    void Leave();
};

struct PhysicsWorld::Data {
    struct Pair {
        float friction = 0.2f, rolling = 0;
        bool ignored = false;
    };

    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld world{&dispatcher, &broadphase, &solver, &configuration};

    std::vector<PhysicsBody::Data*> bodies; // those in the world, in order of creation
    std::uint32_t nextNumber = 0;
    std::vector<std::string> tags{""};
    std::vector<Pair> pairs{{}}; // tags x tags

    std::vector<std::uint64_t> touching, touchedBefore; // pairs of body numbers, sorted
    std::vector<PhysicsContact> begun;
    bool stepping = false;

    static PhysicsBody::Data& BodyOf(const btCollisionObject* object) {
        return *static_cast<PhysicsBody::Data*>(object->getUserPointer());
    }
    static const Pair& PairOf(const btCollisionObject* a, const btCollisionObject* b) {
        const PhysicsWorld::Data& world = BodyOf(a).world;
        return world.pairs[std::size_t(BodyOf(a).tag) * world.tags.size() + std::size_t(BodyOf(b).tag)];
    }
    static float Friction(const btCollisionObject* a, const btCollisionObject* b) {
        return PairOf(a, b).friction;
    }
    static float Bounce(const btCollisionObject* a, const btCollisionObject* b) {
        return BodyOf(a).bounce * BodyOf(b).bounce;
    }
    static float Rolling(const btCollisionObject* a, const btCollisionObject* b);

    static void Meet(btBroadphasePair& pair, btCollisionDispatcher& dispatcher,
                     const btDispatcherInfo& info) {
        const auto objectOf = [](const btBroadphaseProxy* proxy) {
            return static_cast<const btCollisionObject*>(proxy->m_clientObject);
        };
        if (!PairOf(objectOf(pair.m_pProxy0), objectOf(pair.m_pProxy1)).ignored)
            btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);
    }

    std::size_t TagNumber(std::string_view tag);
    void SetPair(std::string_view tag, std::string_view otherTag, const std::function<void(Pair&)>& change);
    void UpdateBounds(bool alsoAwake);
    int PartsOf(float seconds) const;
    void Sweep(int part, int parts, float seconds);
    void CollectContacts();
    void KeepLeaningAwake();
};

// ---- materials

// A body that leans on the edge of its foot must rock back or fall, so nothing holds it there.
float PhysicsWorld::Data::Rolling(const btCollisionObject* a, const btCollisionObject* b) {
    float upright = Uprightness(*(BodyOf(a).IsSurroundings() ? BodyOf(b) : BodyOf(a)).rigid);
    return upright > 0.5f && upright < 0.9925f ? 0 : PairOf(a, b).rolling * kScale;
}

std::size_t PhysicsWorld::Data::TagNumber(std::string_view tag) {
    auto found = std::find(tags.begin(), tags.end(), tag);
    if (found != tags.end()) return std::size_t(found - tags.begin());
    std::size_t old = tags.size();
    std::vector<Pair> wider((old + 1) * (old + 1));
    for (std::size_t i = 0; i < old; i++) std::copy_n(&pairs[i * old], old, &wider[i * (old + 1)]);
    pairs = std::move(wider);
    tags.emplace_back(tag);
    return old;
}

void PhysicsWorld::Data::SetPair(std::string_view tag, std::string_view otherTag,
                                 const std::function<void(Pair&)>& change) {
    const std::size_t a = TagNumber(tag), b = TagNumber(otherTag), count = tags.size();
    change(pairs[a * count + b]);
    pairs[b * count + a] = pairs[a * count + b];
}

void PhysicsWorld::SetFriction(std::string_view tag, std::string_view otherTag, float friction,
                               float rolling) {
    data->SetPair(tag, otherTag, [=](Data::Pair& pair) {
        pair.friction = friction;
        pair.rolling = rolling;
    });
}

void PhysicsWorld::IgnoreContacts(std::string_view tag, std::string_view otherTag) {
    data->SetPair(tag, otherTag, [](Data::Pair& pair) { pair.ignored = true; });
}

// ---- the world

PhysicsWorld::PhysicsWorld() : data(std::make_unique<Data>()) {
    static const bool shared = [] {
        gDeactivationTime = 0.3f;
        gCalculateCombinedFrictionCallback = &Data::Friction;
        gCalculateCombinedRestitutionCallback = &Data::Bounce;
        gCalculateCombinedRollingFrictionCallback = &Data::Rolling;
        gCalculateCombinedSpinningFrictionCallback = &Data::Rolling;
        return true;
    }();
    (void)shared;
    btDiscreteDynamicsWorld& world = data->world;
    world.setGravity(ToBullet(Gravity()));
    world.setForceUpdateAllAabbs(false);
    data->dispatcher.setNearCallback(&Data::Meet);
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
    if (data->stepping) throw Fault("physics stepped from one of its own contacts");
    struct Guard {
        Data& data;
        explicit Guard(Data& data) : data(data) { data.stepping = true; }
        ~Guard() {
            data.stepping = false;
            data.begun.clear();
        }
    } guard(*data);

    data->UpdateBounds(false);
    const int parts = data->PartsOf(seconds);
    for (int part = 1; part <= parts; part++) {
        data->Sweep(part, parts, seconds);
        for (PhysicsBody::Data* body : data->bodies)
            if (body->force != Vec3{}) body->rigid->applyCentralForce(ToBullet(body->force));
        data->world.stepSimulation(seconds / float(parts), 0);
        data->CollectContacts();
        data->KeepLeaningAwake();
        for (std::size_t i = 0; i < data->begun.size(); i++) // a receiver may destroy bodies of later ones
            if (PhysicsContact contact = data->begun[i]; onContact && contact.first && contact.second)
                onContact(contact);
        data->begun.clear();
    }
    for (PhysicsBody::Data* body : data->bodies) {
        body->force = {};
        body->bounded = body->rigid->getWorldTransform();
    }
}

void PhysicsWorld::Restart() {
    std::vector<PhysicsBody::Data*> all = data->bodies;
    for (PhysicsBody::Data* body : all) body->Leave();
    data->broadphase.resetPool(&data->dispatcher);
    data->solver.reset();
    data->touching.clear();
    for (PhysicsBody::Data* body : all) {
        body->rigid->setDeactivationTime(0);
        body->Enter();
    }
}

PhysicsWorld::Hit PhysicsWorld::Raycast(Vec3 from, Vec3 to) {
    struct Nearest : btCollisionWorld::ClosestRayResultCallback {
        using ClosestRayResultCallback::ClosestRayResultCallback;
        bool needsCollision(btBroadphaseProxy* proxy) const override {
            return !Data::BodyOf(static_cast<btCollisionObject*>(proxy->m_clientObject)).trigger;
        }
    } nearest(ToBullet(from), ToBullet(to));
    data->UpdateBounds(true);
    data->world.rayTest(nearest.m_rayFromWorld, nearest.m_rayToWorld, nearest);
    if (!nearest.hasHit()) return {};
    return {&Data::BodyOf(nearest.m_collisionObject).self, FromBullet(nearest.m_hitPointWorld)};
}

// Bodies that are awake are looked after by each step. The others only when they were moved by hand: one that
// was moved and moved back must leave no trace.
void PhysicsWorld::Data::UpdateBounds(bool alsoAwake) {
    for (PhysicsBody::Data* body : bodies) {
        if (!alsoAwake && body->rigid->isActive()) continue;
        if (body->rigid->getWorldTransform() == body->bounded) continue;
        body->bounded = body->rigid->getWorldTransform();
        world.updateSingleAabb(body->rigid.get());
    }
}

int PhysicsWorld::Data::PartsOf(float seconds) const {
    float fastest = 0;
    for (const PhysicsBody::Data* body : bodies)
        if (!body->IsDriven() && body->rigid->isActive())
            fastest = std::max(fastest, body->rigid->getLinearVelocity().length() / kScale);
    return std::clamp(int(std::ceil(fastest * seconds / kFurthest)), kFewestParts, kMostParts);
}

void PhysicsWorld::Data::Sweep(int part, int parts, float seconds) {
    for (PhysicsBody::Data* body : bodies) {
        if (!body->sweeps) continue;
        if (part == 1) {
            body->sweepStart = body->rigid->getWorldTransform();
            body->ApplyAwake(body->sweeping);
        }
        if (!body->sweeping) continue;
        btTransform place = body->sweepEnd;
        if (part < parts) {
            btVector3 linear, angular;
            btTransformUtil::calculateVelocity(body->sweepStart, body->sweepEnd, seconds, linear, angular);
            btTransformUtil::integrateTransform(body->sweepStart, linear, angular,
                                                seconds * float(part) / float(parts), place);
        } else {
            body->sweeping = false;
        }
        body->rigid->setWorldTransform(place); // its velocity follows from the place before
    }
}

void PhysicsWorld::Data::CollectContacts() {
    touchedBefore.swap(touching);
    touching.clear();
    for (int i = 0; i < dispatcher.getNumManifolds(); i++) {
        const btPersistentManifold* manifold = dispatcher.getManifoldByIndexInternal(i);
        const btManifoldPoint* point = nullptr;
        for (int j = 0; j < manifold->getNumContacts() && !point; j++) {
            const btManifoldPoint& candidate = manifold->getContactPoint(j);
            if (candidate.getDistance() <= kTouching * kScale || candidate.m_appliedImpulse > 0)
                point = &candidate;
        }
        if (!point) continue;
        PhysicsBody::Data& first = BodyOf(manifold->getBody0());
        PhysicsBody::Data& second = BodyOf(manifold->getBody1());
        auto [low, high] = std::minmax(first.number, second.number);
        std::uint64_t pair = std::uint64_t(high) << 32 | low;
        touching.push_back(pair);
        if (std::binary_search(touchedBefore.begin(), touchedBefore.end(), pair)) continue;
        bool trigger = first.trigger || second.trigger;
        if (!trigger && first.IsDriven() && second.IsDriven()) continue;
        if (std::any_of(begun.begin(), begun.end(), [&](const PhysicsContact& contact) {
                return std::minmax(contact.first, contact.second) == std::minmax(&first.self, &second.self);
            })) // bodies of several pieces may touch more than once
            continue;
        begun.push_back({&first.self, &second.self, FromBullet(point->getPositionWorldOnA()), trigger});
    }
    std::sort(touching.begin(), touching.end());
}

// What leans is about to move, however slowly.
void PhysicsWorld::Data::KeepLeaningAwake() {
    for (PhysicsBody::Data* body : bodies) {
        if (body->IsDriven() || !body->rigid->isActive()) continue;
        float upright = Uprightness(*body->rigid);
        if (upright > 0.9f && upright < 0.9995f) body->rigid->setDeactivationTime(0);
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
    data->Place(data->Placed({}, {}));
    data->Enter();
}

PhysicsBody::~PhysicsBody() {
    SetActive(false);
    for (PhysicsContact& contact : data->world.begun) {
        if (contact.first == this) contact.first = nullptr;
        if (contact.second == this) contact.second = nullptr;
    }
}

void PhysicsBody::Data::Enter() {
    auto place = std::upper_bound(world.bodies.begin(), world.bodies.end(), number,
                                  [](std::uint32_t n, const Data* body) { return n < body->number; });
    world.bodies.insert(place, this);
    if (IsSurroundings())
        world.world.addRigidBody(rigid.get(), kSurroundings, kMovable);
    else
        world.world.addRigidBody(rigid.get(), kMovable, kMovable | kSurroundings);
    bounded = rigid->getWorldTransform();
}

void PhysicsBody::Data::Leave() {
    world.world.removeRigidBody(rigid.get());
    std::erase(world.bodies, this);
    force = {};
}

void PhysicsBody::Data::BuildShape() {
    compound.reset();
    parts.clear();
    Vec3 low = Vec3::One() * 1e9f, high = low * -1;
    for (const PhysicsShape& shape : shapes) {
        parts.push_back(MakeShape(shape));
        Vec3 half = shape.size * 0.5f, a = shape.center - half, b = shape.center + half;
        low = {std::min(low.x, a.x), std::min(low.y, a.y), std::min(low.z, a.z)};
        high = {std::max(high.x, b.x), std::max(high.y, b.y), std::max(high.z, b.z)};
    }
    center = givenCenter.value_or(shapes.empty() ? Vec3{} : (low + high) * 0.5f);
    if (shapes.size() == 1 && shapes[0].center == center) {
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
    if (inertia)
        moments = ToBullet(*inertia) * kScale * mass;
    else if (!IsSurroundings() && !shapes.empty())
        rigid->getCollisionShape()->calculateLocalInertia(mass, moments);
    rigid->setMassProps(std::max(mass, 0.f), moments);
    rigid->updateInertiaTensor();
    ApplyFlags();
}

void PhysicsBody::Data::ApplyFlags() {
    int flags = 0;
    if (kinematic || sweeps)
        flags |= btCollisionObject::CF_KINEMATIC_OBJECT;
    else if (IsSurroundings())
        flags |= btCollisionObject::CF_STATIC_OBJECT;
    // What is carried along a recorded path is heard by the others, but must not wake or push them.
    if (trigger || carried) flags |= btCollisionObject::CF_NO_CONTACT_RESPONSE;
    rigid->setCollisionFlags(flags);
    btVector3 moves = IsDriven() ? btVector3(0, 0, 0) : btVector3(1, 1, 1); // the flag alone doesn't hold it
    rigid->setLinearFactor(moves);
    rigid->setAngularFactor(moves);
}

void PhysicsBody::Data::ApplyAwake(bool awake) {
    rigid->forceActivationState(!awake ? ISLAND_SLEEPING : canSleep ? ACTIVE_TAG : DISABLE_DEACTIVATION);
    rigid->setDeactivationTime(0);
}

btTransform PhysicsBody::Data::Placed(Vec3 position, const Quat& q) const {
    btTransform place(btQuaternion(q.x, q.y, q.z, q.w), ToBullet(position));
    place.setOrigin(place * ToBullet(center));
    return place;
}

void PhysicsBody::Data::Place(const btTransform& place) {
    rigid->setWorldTransform(place);
    rigid->setInterpolationWorldTransform(place);
    rigid->updateInertiaTensor(); // it may be hit before its first step
    sweeping = false;
    if (!kinematic || carried) return;
    carried = true;
    ApplyFlags();
}

const std::string& PhysicsBody::Tag() const { return data->world.tags[std::size_t(data->tag)]; }
void PhysicsBody::SetTag(std::string_view tag) { data->tag = int(data->world.TagNumber(tag)); }

bool PhysicsBody::IsActive() const { return data->rigid->isInWorld(); }

void PhysicsBody::SetActive(bool active) {
    if (active == IsActive()) return;
    if (active)
        data->Enter();
    else
        data->Leave();
}

void PhysicsBody::SetShapes(std::vector<PhysicsShape> shapes) {
    Vec3 position = Position();
    Quat rotation = Rotation();
    bool active = IsActive();
    SetActive(false);
    data->shapes = std::move(shapes);
    data->BuildShape();
    data->Place(data->Placed(position, rotation));
    SetActive(active);
}

void PhysicsBody::SetBounce(float bounce) { data->bounce = bounce; }

float PhysicsBody::Mass() const { return data->mass; }

void PhysicsBody::SetMass(float mass) {
    bool regroup = IsActive() && (mass <= 0) != data->IsSurroundings();
    if (regroup) data->Leave();
    data->mass = mass;
    data->ApplyMass();
    if (regroup) data->Enter();
}

void PhysicsBody::SetCenterOfMass(std::optional<Vec3> center) {
    if (data->givenCenter == center) return;
    data->givenCenter = center;
    SetShapes(std::move(data->shapes));
}

void PhysicsBody::SetInertia(std::optional<Vec3> inertiaPerMass) {
    data->inertia = inertiaPerMass;
    data->ApplyMass();
}

Vec3 PhysicsBody::Position() const {
    return FromBullet(data->rigid->getWorldTransform() * ToBullet(-data->center));
}

Quat PhysicsBody::Rotation() const {
    btQuaternion q = data->rigid->getWorldTransform().getRotation();
    return {q.x(), q.y(), q.z(), q.w()};
}

void PhysicsBody::MoveTo(Vec3 position, const Quat& rotation) {
    data->Place(data->Placed(position, rotation));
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
    data->Place(btTransform(basis, btVector3(n[9], n[10], n[11])));
}

void PhysicsBody::SweepTo(Vec3 position, const Quat& rotation) {
    if (!data->IsSurroundings()) throw Fault("only surroundings can sweep");
    data->sweepEnd = data->Placed(position, rotation);
    data->sweeping = true;
    if (data->sweeps) return;
    data->sweeps = true;
    data->ApplyFlags();
}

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

bool PhysicsBody::IsKinematic() const { return data->kinematic; }

void PhysicsBody::SetKinematic(bool kinematic) {
    if (data->kinematic == kinematic) return;
    data->kinematic = kinematic;
    data->carried = false;
    data->ApplyFlags();
}

bool PhysicsBody::IsTrigger() const { return data->trigger; }

void PhysicsBody::SetTrigger(bool trigger) {
    data->trigger = trigger;
    data->ApplyFlags();
}

bool PhysicsBody::IsAsleep() const { return !data->rigid->isActive(); }
void PhysicsBody::Sleep() { data->ApplyAwake(false); }
void PhysicsBody::Wake() { data->ApplyAwake(true); }

void PhysicsBody::SetCanSleep(bool canSleep) {
    data->canSleep = canSleep;
    if (!IsAsleep()) Wake();
}

}
