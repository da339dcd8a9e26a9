/*
 * Declares, collection by collection, which roles receive it whole, which receive only matching
 * records, which company, client, post or house a record belongs to, and how its changes are named
 * and logged. Entries are assembled from small shared constants: role lists for `leem`, filter
 * tuples for `linhas`, ownership maps for `de`. Those are evaluated as the module loads, so each
 * must be declared above whatever spreads or references it. The finished table is checked entry by
 * entry against `Colecao` and republished as `COLECOES`. Code that holds a collection name as a
 * plain string goes through `linhaDaColecao`, and the two label helpers add fallbacks on top of
 * it. Nothing here runs a query or refuses a read: it is data for the code that does.
 */
import type { CampoHerdado } from '@nuvem/comum/acesso'
import type { Colecoes } from '@nuvem/comum/colecoes'
import { CAMPO_ID, type Operador } from '@nuvem/comum/consulta'
import type { PapelBase } from '../tipos'
import {
  CONTAS_E_OPERACAO,
  DINHEIRO,
  DP,
  EQUIPE,
  FOLHA,
  OPERACAO,
  QUEM_TRABALHA,
  SO_ADMIN,
  TODOS_NO_SISTEMA,
} from './conjuntos'
import type { Papel } from './papeis'

/**
 * `as const` keeps the literal names, so the `Setor` type is derived from this list and a new area
 * is added in one place. 'Outros' is left out on purpose of the type: it is the fallback
 * `setorDaColecao` returns, not an area an entry may declare. Code that walks this list to build
 * groups therefore has to add 'Outros' itself, or entries without an area drop out of sight.
 */
export const SETORES = [
  'Administração',
  'RH',
  'Ponto',
  'Operações',
  'Eventos',
  'Comercial',
  'Financeiro',
  'Patrimônio',
] as const
/**
 * Indexing the tuple by `number` gives the union of its strings, so a `setor` must match an item
 * letter by letter: 'Operações' compiles, 'Operacoes' does not.
 */
type Setor = (typeof SETORES)[number]

/**
 * Read-only because the same array instance serves many entries: a push into one list would change
 * who reads every collection that references it. To widen a list, spread it into a new one, as the
 * constants below do.
 */
type Papeis = readonly Papel[]

/**
 * These name values taken from the person who is asking, not fields of the record. Their shape
 * matters: `gruposIds` goes with 'in' and `uidOuPosto` with 'array-contains-any', operators that
 * take a list, while the others are used here with '==' or 'array-contains', which take a single
 * value. Pairing a name with an operator of the other shape would type-check, so it has to be
 * watched by hand.
 */
type CampoDaPessoa =
  | 'uid'
  | 'funcionarioId'
  | 'clienteId'
  | 'postoId'
  | 'dispositivoId'
  | 'gruposIds'
  /** Serve o que é dela ou do posto dela. */
  | 'uidOuPosto'
  /** Só o do posto; de quem não tem posto, o que a nomeia. */
  | 'postoOuFicha'
  /** O que é dela; o telefone do posto não tem ficha, e recebe o do posto. */
  | 'fichaOuPosto'
/**
 * Reads as "record field, operator, person's value". In `['clienteId', '==', 'clienteId']` the
 * first is a field of the record and the last a key of `CampoDaPessoa`; they only happen to share
 * a name. A fixed value must be written as an array, as in `[CAMPO_ID, 'in', ['layout']]`: a bare
 * 'layout' would be taken for a key of the person and does not compile.
 */
type Linha = readonly [campo: string, operador: Operador, valor: CampoDaPessoa | readonly string[]]
/**
 * Holds at most one condition per base role, so "this or that" for the same role cannot be written
 * as two rows; it needs a combined value such as `uidOuPosto`, or a field in the record that
 * gathers both. A role that is absent gets nothing through `linhas`. When two maps are spread
 * together, the later one replaces the earlier one's row for a role they share.
 */
type LinhasPorPapel = Partial<Record<PapelBase, Linha>>

/**
 * The four ways in which a record can belong somewhere, used as the keys of `de`. A collection
 * declares just the ones that make sense for it, and a missing key is a decision too:
 * `pontos_do_mes` leaves out `postos` so that someone who covered another post does not look
 * absent from their own.
 */
export type Limite = 'empresas' | 'clientes' | 'postos' | 'casas'
/**
 * A string names a field the record already has: plain ('empresaId'), nested
 * ('destino.empresaId'), a list ('empresas[]'), or `CAMPO_ID` when the record is itself the
 * company, client, post or house. A `CampoHerdado` describes a field copied from another record,
 * for those that only point at their owner.
 */
export type Dono = string | CampoHerdado

/** As que são de todos os ambientes: quem as lê diz o que guardam. */
type DaRaiz = 'convencoes' | 'fiscal_global_valores'

/** Tudo o que se diz de uma coleção fora da sala dela. */
interface Colecao {
  /**
   * Os papéis, de base ou extras, que a recebem inteira: daqui saem o portão da página, as regras do servidor e o aviso de que
   * uma tela abriria vazia.
   */
  leem: Papeis
  /** Quem não a recebe inteira, mas recebe o que é seu. */
  linhas?: LinhasPorPapel
  /**
   * De que empresa, cliente, posto ou casa é cada registro: o campo que diz isso, ou o registro de que ele depende
   * ("a empresa do seu `veiculoId`": `doDono('veiculos', 'veiculoId')`). Numa lista ("campo[]"), basta um.
   */
  de?: Partial<Record<Limite, Dono | readonly Dono[]>>
  /** O que ela guarda, como se diz numa frase. */
  nome?: string
  /** A área em que a trilha a mostra; sem isto, "Outros". */
  setor?: Setor
  /**
   * Sem isto, cada gravação deixa uma entrada na trilha. "nunca": sinais, contadores e cópias que o próprio sistema escreve sem
   * parar esconderiam o que pessoas fizeram. "so-de-pessoas": o que um aparelho grava já diz por si quem foi e quando. "sempre":
   * para onde vai o dinheiro, e quanto há; conta-o o servidor, campo a campo, diga a página o que disser.
   */
  trilha?: 'nunca' | 'so-de-pessoas' | 'sempre'
  /**
   * O que muda um registro, ou o apaga, deixa entrada mesmo que a página não a peça. Aqui uma mudança pode não a deixar (se há uma
   * lista, só a destes campos): o que se faz na rua já se conta a si mesmo, e uma leva conta-se numa frase.
   */
  podeCalar?: true | readonly string[]
  /** O que muda com um registro desta outra já se conta na frase que a página escreve sobre ele. */
  contaSeEm?: string
  /** Cada registro é metade do que tem o mesmo id nesta outra, e conta-se na entrada dele. */
  metadeDe?: string
}

/**
 * The money roles plus 'Suprimentos', for cost centres, purchases and suppliers. The rest of the
 * Financeiro entries stay on `DINHEIRO`, so adding a role here does not open accounts or invoices
 * to it. The spread makes a copy: a role added to `DINHEIRO` arrives here, but not the reverse.
 */
const COMPRAS: Papeis = [...DINHEIRO, 'Suprimentos']
/**
 * Covers the stockroom and the assets. 'Suprimentos' gets these records without being part of
 * `EQUIPE`, which would also hand it staff, contracts and the other collections that list serves.
 * The few of those it does receive name it explicitly, such as `escalas`.
 */
const ESTOQUE: Papeis = [...EQUIPE, 'Suprimentos']
/**
 * Signature records go to the payroll roles and to 'Assinaturas'. `assinaturas_exclusoes` is the
 * exception in that family and stays with `SO_ADMIN`, so it should not be switched to this list
 * for the sake of uniformity.
 */
const ASSINATURAS: Papeis = [...FOLHA, 'Assinaturas']
/**
 * For what a shared device must also receive whole, such as posts, shifts, punches and door
 * records. Several summaries beside them, like `eventos_em_lista` and `eventos_fotos_em_lista`,
 * use plain `EQUIPE`, so a device does not get them. Some entries extend this list in place with
 * one more role instead of widening it for everybody.
 */
const EQUIPE_E_APARELHOS: Papeis = [...EQUIPE, 'Dispositivo']
/**
 * Used by `config` and `avisos`. In `config` the Cliente role is handled apart, by a row that lets
 * through the single document whose id is 'layout'.
 */
const QUEM_TRABALHA_E_APARELHOS: Papeis = [...QUEM_TRABALHA, 'Dispositivo']
/**
 * Starts from `OPERACAO`, not from `EQUIPE`, so a role added to `EQUIPE` does not start receiving
 * face records by that route. Devices are included here; a Colaborador reaches `biometria` through
 * its row, limited to their own record, and has no row in the two event collections.
 */
const ROSTOS: Papeis = [...OPERACAO, 'Dispositivo']
/**
 * The widest list in use, and today it serves one entry, `fiscal_global_valores`. It adds devices
 * to the people, since 'Dispositivo' is spread in separately here.
 */
const TODOS: Papeis = [...TODOS_NO_SISTEMA, 'Dispositivo']
/**
 * An empty list means that no role receives the collection, and must not be read as "no
 * restriction". Such entries still earn their place in the table: `aparelhos_segredos` and
 * `crachas_emitidos` keep a name and an area for display. `contabil_visoes` writes its own `[]`
 * because its reason is different: its reader has no role.
 */
const SO_O_SERVIDOR: Papeis = []

/**
 * Needs a `clienteId` in the record itself. Where the client is found elsewhere the entry writes
 * its own row: `clientes` compares the record's id, and `cobrancas_agrupadas` compares
 * `pagadorClienteId`, the one who pays.
 */
const DO_CLIENTE: LinhasPorPapel = { Cliente: ['clienteId', '==', 'clienteId'] }
/**
 * Compares employee record ids, not login uids. A collection that identifies people by uid needs
 * another row, such as `DE_QUEM_PARTICIPA`: comparing the two kinds of id would simply match
 * nothing, with no error to point at the cause.
 */
const DO_COLABORADOR: LinhasPorPapel = { Colaborador: ['funcionarioId', '==', 'funcionarioId'] }
/**
 * Used by `turnos`. The record's field is still `funcionarioId`; what changes is the value on the
 * asking side, which falls back to the post for a phone that has no employee record. With
 * `DO_COLABORADOR` that phone would have nothing to compare and its shifts would not arrive.
 */
const DO_COLABORADOR_OU_DO_POSTO: LinhasPorPapel = { Colaborador: ['funcionarioId', '==', 'fichaOuPosto'] }
/**
 * Someone who records an expense in the field sees their own, matched by the uid of whoever
 * entered it. `paraTodos` would be too wide here, as it would also give rows to Cliente and
 * Dispositivo. The expense and its photo share this constant so that whoever can open one can open
 * the other; both records must therefore carry `porUid`.
 */
const DE_QUEM_GASTOU: LinhasPorPapel = {
  Operacional: ['porUid', '==', 'uid'],
  RH: ['porUid', '==', 'uid'],
  Colaborador: ['porUid', '==', 'uid'],
}
/**
 * `contabil_solicitacoes` is read whole by `SO_ADMIN`; these three roles get back just the
 * requests they made. Colaborador, Cliente and Dispositivo have no row, so a request bearing their
 * uid would still not reach them through this map.
 */
const DE_QUEM_PEDIU: LinhasPorPapel = {
  Financeiro: ['pedidoPorUid', '==', 'uid'],
  Operacional: ['pedidoPorUid', '==', 'uid'],
  RH: ['pedidoPorUid', '==', 'uid'],
}
/**
 * 'array-contains' looks for one value inside a list of the record, so a single record can reach
 * several people: with `participantes` ['u1', 'u2'] it reaches both u1 and u2. The list is the
 * whole criterion: a person missing from it does not get the record, even if another of its fields
 * names them.
 */
const DE_QUEM_PARTICIPA: LinhasPorPapel = { Colaborador: ['participantes', 'array-contains', 'uid'] }
/**
 * The value here is a list, and one item in common is enough. If the person brings ['u7', 'p9']
 * and the record has `visivelA` ['u1', 'p9'], it matches through p9 although u7 is not in it.
 * Whoever writes the record must put in `visivelA` the same kinds of id that `uidOuPosto` brings.
 */
const SEU_OU_DO_POSTO: LinhasPorPapel = { Colaborador: ['visivelA', 'array-contains-any', 'uidOuPosto'] }
/**
 * Same field as `SEU_OU_DO_POSTO`, stricter test: a single value is looked for, the post, or what
 * names the person when they have no post. Someone with a post therefore does not receive a round
 * that names them alone. Swapping the two constants compiles and quietly changes who sees what.
 */
const DA_RONDA: LinhasPorPapel = { Colaborador: ['visivelA', 'array-contains', 'postoOuFicha'] }
/**
 * The two maps have different keys, Colaborador and Cliente, so the spread joins them without
 * either overwriting the other. `rondas_alteracoes` stays on `DA_RONDA`, which means the client
 * gets no rows of what was found wrong on a round; keep that difference when editing the group.
 */
const DA_RONDA_E_DO_CLIENTE: LinhasPorPapel = { ...DA_RONDA, ...DO_CLIENTE }
/**
 * Serves the escort, its events and its alerts. The filter looks at fields of the record being
 * read, so each of the three has to carry its own `equipeUids`; an event written without the list
 * would not reach the crew.
 */
const DA_GUARNICAO: LinhasPorPapel = { Colaborador: ['equipeUids', 'array-contains', 'uid'] }
/**
 * `supervisorId` holds an employee record id, hence `funcionarioId` and not `uid` on the person's
 * side. It gives a Colaborador the routes and visits they supervise; `visitas_sem_trilha` has no
 * such row and is left to the roles in its `leem`.
 */
const DO_SUPERVISOR: LinhasPorPapel = { Colaborador: ['supervisorId', '==', 'funcionarioId'] }
/**
 * Gives the same condition to six base roles. 'Admin' is not among them, so Admin receives such
 * collections through `leem` or not at all. The roles are spelled out, and since the result is a
 * `Partial` the compiler will not complain when a new base role is missing: it has to be added
 * here, or its people lose their own messages, location and user record.
 */
const paraTodos = (linha: Linha): LinhasPorPapel => ({
  Financeiro: linha,
  Operacional: linha,
  RH: linha,
  Cliente: linha,
  Colaborador: linha,
  Dispositivo: linha,
})
/**
 * For collections with one document per person, whose id is the uid itself, so no extra field is
 * needed. Where a person has many documents, as in `equipe_rastro`, the id cannot serve and the
 * row compares a `uid` field instead. The id must really be the uid: a generated one would hide
 * the record from its owner.
 */
const COM_O_UID_NO_ID = paraTodos([CAMPO_ID, '==', 'uid'])

/** O que um registro repete daquele de que depende; quando o dono muda de empresa, o servidor leva os dele junto. */
const doDono = (de: string, por: string, campo = 'empresaId'): CampoHerdado => ({ campo, de, por, valor: campo })

/**
 * The company is written in the record and stays what it was when written, whatever happens later
 * to the person or contract involved. That suits closed payrolls and payslips, which belong to the
 * company that paid. What should follow a person from company to company uses `DA_PESSOA`.
 */
const DA_EMPRESA = { empresas: 'empresaId' }
/**
 * For records that carry both ids themselves, such as contracts, invoices and proposals. If the
 * company is known only through a contract, `DO_CONTRATO` is the one to use.
 */
const DA_EMPRESA_E_DO_CLIENTE = { empresas: 'empresaId', clientes: 'clienteId' }
/** Um documento pode ser assinado por gente de várias. */
const DAS_EMPRESAS = { empresas: 'empresas[]' }

/** A empresa dos registros que só dizem de quem são; o servidor a traz da ficha e a muda com ela. */
const EMPRESA_DA_PESSOA: CampoHerdado = {
  campo: 'empresaDaPessoa',
  de: 'funcionarios',
  por: 'funcionarioId',
  valor: 'empresaId',
}
/**
 * For records that hold a `funcionarioId` and no company of their own. If the record points at f1
 * and the `funcionarios` record f1 has `empresaId` e2, the record gets `empresaDaPessoa` e2; when
 * f1 moves to e3, the copy follows. The distinct field name keeps it from being confused with an
 * `empresaId` written by the record's author.
 */
const DA_PESSOA = { empresas: EMPRESA_DA_PESSOA }
/**
 * Two places where the company may be found, for logs and field expenses: some are tied to an
 * employee, others just to a company. With `DA_PESSOA` alone, a record without `funcionarioId`
 * would have no company to be matched by.
 */
const DA_PESSOA_OU_DA_EMPRESA = { empresas: [EMPRESA_DA_PESSOA, 'empresaId'] }

/** O posto só diz quem é; o cliente dele, di-lo o registro do posto. Quem passa à reserva técnica já não é de nenhum. */
const CLIENTE_DO_POSTO: CampoHerdado = {
  campo: 'clienteDoPostoId',
  de: 'postos',
  por: 'postoId',
  valor: 'clienteId',
  largaSemDono: true,
}
/**
 * The base for records of a person at a post: the client comes from the post, the post from the
 * record, the company from the person. As it stands it gives the client the post has now, which
 * suits `escalas`. The dated variants replace `clientes` after spreading this object; putting the
 * spread last would bring the undated version back. They rebuild `clientes` from
 * `CLIENTE_DO_POSTO` so as not to lose `largaSemDono`.
 */
const DA_PESSOA_NO_POSTO = { clientes: CLIENTE_DO_POSTO, postos: 'postoId', ...DA_PESSOA }
/** O que aconteceu num dia é do cliente que o posto tinha nele. */
const DA_PESSOA_NO_DIA = { ...DA_PESSOA_NO_POSTO, clientes: { ...CLIENTE_DO_POSTO, noDiaDe: 'data' } }
/** São milhares por mês em cada posto. De que já é de outro cliente, sabe-se às vezes semanas depois. */
const DA_PESSOA_NA_BATIDA = {
  ...DA_PESSOA_NO_POSTO,
  clientes: { ...CLIENTE_DO_POSTO, noDiaDe: 'data', ultimosDias: 62 },
}
/** Um contracheque é da empresa que o pagou, e os outros papéis, da pessoa: cada um só traz o campo que lhe serve. */
const DO_PAPEL_RESPONDIDO = { empresas: [{ ...EMPRESA_DA_PESSOA, por: 'daPessoa' }, 'daEmpresa'] }
/** Cada telefone grava a sua posição a cada meio minuto. */
const DE_QUEM_ANDA = { empresas: { ...EMPRESA_DA_PESSOA, soAoGravar: true } } as const

/**
 * Both ids are read from the record, with no lookup. A record that only knows its post needs
 * `DO_POSTO`, which brings the client from `postos`; using this one there would leave it without a
 * client.
 */
const DO_LOCAL = { clientes: 'clienteId', postos: 'postoId' }
/**
 * Adds the company to the place, for service orders and presentation letters. All three ids must
 * be in the record, since none of them is inherited.
 */
const DA_EMPRESA_NO_LOCAL = { ...DA_EMPRESA, ...DO_LOCAL }
/** O que só diz o posto é também do cliente dele. */
const DO_POSTO = { clientes: doDono('postos', 'postoId', 'clienteId'), postos: 'postoId' }
/** O que conta um dia do posto é do cliente que ele tinha nesse dia. */
const DO_DIA_NO_POSTO = {
  clientes: { ...doDono('postos', 'postoId', 'clienteId'), noDiaDe: 'data' },
  postos: 'postoId',
}
/** Uma rota passa por muitos postos. */
const DOS_LOCAIS = { clientes: 'clientesIds[]', postos: 'postosIds[]' }

/**
 * Here `localId` is an event house, not a post. The house's own record uses `CAMPO_ID` instead,
 * and `dispositivos` uses `eventoLocalId`, because there the link is optional: a clock that
 * belongs to no house has none.
 */
const DA_CASA = { casas: 'localId' }
/**
 * For what spans several houses in one record, such as a night route, a payment batch or an event
 * invoice. The '[]' marks a list in which one match is enough: `locaisIds` ['c1', 'c2'] belongs to
 * c1 and to c2. Without the suffix the name would denote a single value.
 */
const DAS_CASAS = { casas: 'locaisIds[]' }

/** A história da conta vai inteira com ela: quem visse só parte dos movimentos somaria outro saldo. */
const DA_CONTA = { empresas: doDono('contas_financeiras', 'contaId') }
/**
 * `doDono('contratos', 'contratoId')` becomes `{ campo: 'empresaId', de: 'contratos', por:
 * 'contratoId', valor: 'empresaId' }`: the company is copied from the contract and changes with
 * it, while the client is already in the record. `comissoes_regras` inherits both, and `medicoes`
 * fixes the company by month, so neither can use this constant.
 */
const DO_CONTRATO = { empresas: doDono('contratos', 'contratoId'), clientes: 'clienteId' }
/**
 * Fines, fuel, inspections and repairs follow the vehicle. If v1 passes from company e1 to e2, its
 * whole history becomes e2's, past records included. A cost that must stay with the company that
 * bore it would need an `empresaId` of its own, as in `DA_EMPRESA`.
 */
const DO_VEICULO = { empresas: doDono('veiculos', 'veiculoId') }
/**
 * The third argument replaces the default 'empresaId' in both `campo` and `valor`, so `clienteId`
 * is copied from the escort into a field of the same name. Leaving it out would fetch a company
 * and file it under `clientes`. The escort itself needs no lookup, as it holds its own
 * `clienteId`.
 */
const DA_ESCOLTA = { clientes: doDono('escoltas', 'escoltaId', 'clienteId') }

/** O material entregue é de quem o recebeu: a pessoa, com a empresa e o posto dela, ou o posto. */
const DO_DESTINO = { empresas: 'destino.empresaId', clientes: 'destino.clienteId', postos: 'destino.postoId' }

/** A história, os anexos e os consertos de um bem vão com ele, de posto em posto. */
const DO_BEM = {
  clientes: { campo: 'clienteDoBem', de: 'ativos', por: 'ativoId', valor: 'clienteId' },
  postos: { campo: 'postoDoBem', de: 'ativos', por: 'ativoId', valor: 'postoBaseId' },
}

/** Cada envio é de quem alcança o registro que o causou; o que não diz qual, só de quem vê tudo. */
const DA_ORIGEM = {
  empresas: 'donos.empresas[]',
  clientes: 'donos.clientes[]',
  postos: 'donos.postos[]',
  casas: 'donos.casas[]',
}

/**
 * What an entry leaves out also has meaning: without `nome` the raw collection name is shown,
 * without `setor` it falls under 'Outros', and without `trilha` each write is logged. `satisfies`
 * rejects a misspelled collection, field or role while keeping the exact keys for `keyof typeof
 * tabela`; being `Partial`, it does not report a collection nobody listed. `contaSeEm`, `metadeDe`
 * and the field names inside `de` are plain strings, so a rename elsewhere must be carried here by
 * hand. Before changing a shared constant, look at which entries use it.
 */
const tabela = {
  // Casca e ajustes
  usuarios: { leem: EQUIPE, linhas: COM_O_UID_NO_ID, nome: 'usuário', setor: 'Administração' },
  grupos: {
    leem: EQUIPE,
    linhas: paraTodos([CAMPO_ID, 'in', 'gruposIds']),
    nome: 'grupo de usuários',
    setor: 'Administração',
  },
  empresas: { leem: EQUIPE, de: { empresas: CAMPO_ID }, nome: 'empresa', setor: 'Administração', trilha: 'sempre' },
  // Cada sala diz, no seu `acesso.ts`, quem lê cada documento; a quem contrata a empresa só chega a marca.
  config: {
    leem: QUEM_TRABALHA_E_APARELHOS,
    linhas: { Cliente: [CAMPO_ID, 'in', ['layout']] },
    nome: 'ajuste',
    setor: 'Administração',
  },
  config_privada: { leem: SO_ADMIN, nome: 'ajuste reservado', setor: 'Administração' },
  logs: { leem: SO_ADMIN, de: DA_PESSOA_OU_DA_EMPRESA, trilha: 'nunca' },
  liberacoes_de_trava: { leem: EQUIPE, trilha: 'nunca' },
  layouts_documentos: { leem: QUEM_TRABALHA, nome: 'layout de documento', setor: 'Administração' },
  layouts_documentos_historico: { leem: EQUIPE, trilha: 'nunca' },
  textos_documentos: { leem: QUEM_TRABALHA, nome: 'texto de documento', setor: 'Administração' },
  textos_documentos_historico: { leem: EQUIPE, trilha: 'nunca' },
  fiscal_global_valores: { leem: TODOS },
  convencoes: { leem: EQUIPE },

  // Cadastro
  funcionarios: {
    leem: FOLHA,
    linhas: { Colaborador: [CAMPO_ID, '==', 'funcionarioId'] },
    de: DA_EMPRESA,
    nome: 'colaborador',
    setor: 'RH',
  },
  funcionarios_quadro: { leem: [...EQUIPE_E_APARELHOS, 'Suprimentos'], de: DA_EMPRESA, trilha: 'nunca' },
  funcionarios_documentos: { leem: FOLHA, de: DA_PESSOA, nome: 'documento do colaborador', setor: 'RH' },
  clientes: {
    leem: EQUIPE,
    linhas: { Cliente: [CAMPO_ID, '==', 'clienteId'] },
    de: { clientes: CAMPO_ID },
    nome: 'cliente',
    setor: 'Comercial',
  },
  clientes_documentos: {
    leem: CONTAS_E_OPERACAO,
    de: { clientes: 'clienteId' },
    nome: 'documento do cliente',
    setor: 'Comercial',
  },
  contatos_dos_clientes: { leem: EQUIPE, de: { clientes: CAMPO_ID }, nome: 'contatos do cliente', setor: 'Comercial' },

  // Postos e escalas
  postos: {
    leem: [...EQUIPE_E_APARELHOS, 'Colaborador'],
    linhas: DO_CLIENTE,
    de: { clientes: 'clienteId', postos: CAMPO_ID },
    nome: 'posto',
    setor: 'Operações',
  },
  postos_movimentos: { leem: EQUIPE, de: { ...DA_PESSOA_NO_POSTO, clientes: { ...CLIENTE_DO_POSTO, noDiaDe: 'em' } } },
  postos_risco: {
    leem: EQUIPE,
    de: { clientes: { ...CLIENTE_DO_POSTO, por: CAMPO_ID }, postos: CAMPO_ID },
    nome: 'análise de risco do posto',
    setor: 'Operações',
  },
  escalas: {
    leem: [...EQUIPE_E_APARELHOS, 'Suprimentos'],
    linhas: DO_COLABORADOR,
    de: DA_PESSOA_NO_POSTO,
    nome: 'lotação',
    setor: 'Operações',
    contaSeEm: 'escalas_trocas',
  },
  escalas_lotes: { leem: EQUIPE, nome: 'mudança de escala em lote', setor: 'Operações', podeCalar: true },
  escalas_trocas: {
    leem: EQUIPE,
    de: { ...DA_PESSOA_NO_POSTO, clientes: { ...CLIENTE_DO_POSTO, noDiaDe: 'aDia' } },
    nome: 'troca de turno',
    setor: 'Operações',
  },
  escalas_remanejos: {
    leem: EQUIPE,
    de: { clientes: { ...CLIENTE_DO_POSTO, por: 'dePostoId', noDiaDe: 'deISO' }, postos: 'dePostoId', ...DA_PESSOA },
    nome: 'remanejo',
    setor: 'Operações',
  },
  escalas_resumos: { leem: EQUIPE, de: DO_DIA_NO_POSTO },
  escalas_zeradas: { leem: FOLHA, de: DA_PESSOA, nome: 'escala zerada', setor: 'Operações' },
  turnos: {
    leem: EQUIPE_E_APARELHOS,
    linhas: DO_COLABORADOR_OU_DO_POSTO,
    de: DA_PESSOA_NO_DIA,
    nome: 'turno',
    setor: 'Operações',
    podeCalar: true,
    contaSeEm: 'escalas_remanejos',
  },
  liberacoes_emergencia: { leem: EQUIPE, nome: 'liberação de emergência', setor: 'Operações' },
  extras: { leem: EQUIPE, de: DA_PESSOA_NO_DIA, nome: 'extra', setor: 'Operações' },
  extras_tabela: {
    leem: EQUIPE,
    de: { clientes: CLIENTE_DO_POSTO, postos: 'postoId' },
    nome: 'tabela de extras',
    setor: 'Operações',
  },

  // Ponto e aparelhos
  pontos: {
    leem: EQUIPE_E_APARELHOS,
    linhas: DO_COLABORADOR,
    de: DA_PESSOA_NA_BATIDA,
    nome: 'batida de ponto',
    setor: 'Ponto',
    trilha: 'so-de-pessoas',
  },
  // Sem limite de posto: quem cobriu outro posto não faltou ao seu.
  pontos_do_mes: { leem: EQUIPE, linhas: DO_COLABORADOR, de: DA_PESSOA },
  pontos_da_virada: { leem: EQUIPE, linhas: DO_COLABORADOR, de: DA_PESSOA },
  diarias_do_mes: { leem: EQUIPE, de: DA_PESSOA },
  extras_pagas_do_mes: { leem: EQUIPE, de: DA_PESSOA },
  pontos_lotes: { leem: DP, nome: 'lote de ponto', setor: 'Ponto' },
  ocorrencias_do_ponto: { leem: EQUIPE, linhas: DO_COLABORADOR, de: DA_PESSOA },
  frequencia_ajustes: {
    leem: EQUIPE,
    linhas: DO_COLABORADOR,
    de: DA_PESSOA,
    nome: 'lançamento manual',
    setor: 'Ponto',
  },
  biometria: {
    leem: ROSTOS,
    linhas: DO_COLABORADOR,
    de: DA_PESSOA,
    nome: 'rosto cadastrado',
    setor: 'Ponto',
    trilha: 'so-de-pessoas',
    podeCalar: true,
  },
  biometria_eventos: { leem: ROSTOS, trilha: 'nunca' },
  biometria_eventos_leve: { leem: ROSTOS, trilha: 'nunca' },
  clientes_nomes: { leem: ['Admin', 'Dispositivo', 'Suprimentos'], de: { clientes: CAMPO_ID } },
  // Os relógios de ponto não são de casa nenhuma.
  dispositivos: {
    leem: OPERACAO,
    linhas: { Dispositivo: [CAMPO_ID, '==', 'dispositivoId'] },
    de: { casas: 'eventoLocalId' },
    nome: 'relógio de ponto',
    setor: 'Ponto',
    trilha: 'so-de-pessoas',
  },
  aparelhos: {
    leem: OPERACAO,
    linhas: paraTodos(['usuarioUid', '==', 'uid']),
    nome: 'aparelho',
    setor: 'Ponto',
    trilha: 'so-de-pessoas',
  },
  aparelhos_segredos: { leem: SO_O_SERVIDOR, nome: 'chave de aparelho', setor: 'Administração', trilha: 'nunca' },
  relogios_saude: { leem: OPERACAO, trilha: 'nunca' },
  relogios_episodios: { leem: OPERACAO, trilha: 'nunca' },
  relogios_falhas: { leem: OPERACAO, nome: 'contagem de falhas do relógio', setor: 'Ponto', trilha: 'nunca' },

  // Folha
  lancamentos_previa: { leem: FOLHA, de: DA_EMPRESA, nome: 'lançamento da folha', setor: 'RH' },
  adiantamentos_fechados: { leem: FOLHA, de: DA_EMPRESA, nome: 'adiantamento', setor: 'RH' },
  folhas_fechadas: { leem: FOLHA, de: DA_EMPRESA, nome: 'folha do mês', setor: 'RH' },
  folhas_fechadas_linhas: { leem: FOLHA, de: DA_EMPRESA },
  folhas_fechadas_versoes: { leem: FOLHA, de: DA_EMPRESA },
  folhas_fechadas_versoes_linhas: { leem: FOLHA, de: DA_EMPRESA },
  adiantamentos_fechados_linhas: { leem: FOLHA, de: DA_EMPRESA },
  folhas_complementares_linhas: { leem: FOLHA, de: DA_EMPRESA },
  folha_liberacoes: { leem: FOLHA, de: DA_EMPRESA, nome: 'liberação do posto na folha', setor: 'RH' },
  meses_fechados: { leem: EQUIPE },
  folhas_complementares: { leem: FOLHA, de: DA_EMPRESA, nome: 'folha complementar', setor: 'RH' },
  folha_pedidos: { leem: FOLHA, de: DA_EMPRESA, nome: 'pedido da folha', setor: 'RH' },
  recados_do_mes_fechado: { leem: FOLHA, de: DA_PESSOA, nome: 'diferença de mês pago', setor: 'RH' },

  // Convenções, rubricas e contracheques
  sindicatos: { leem: EQUIPE, nome: 'sindicato', setor: 'RH' },
  instrumentos: { leem: EQUIPE, nome: 'convenção coletiva', setor: 'RH' },
  contracheques: {
    leem: FOLHA,
    linhas: DO_COLABORADOR,
    de: DA_EMPRESA,
    nome: 'contracheque',
    setor: 'RH',
    podeCalar: ['abertoEm', 'ciencia'],
  },
  contracheques_adesao: {
    leem: FOLHA,
    linhas: COM_O_UID_NO_ID,
    de: DA_PESSOA,
    nome: 'adesão ao contracheque digital',
    setor: 'RH',
  },
  contracheques_importados: { leem: FOLHA, de: DA_EMPRESA, nome: 'contracheque importado', setor: 'RH' },
  contracheques_importacoes: { leem: FOLHA, de: DA_EMPRESA },

  // Afastamentos, férias e saídas
  ocorrencias: { leem: EQUIPE, linhas: DO_COLABORADOR, de: DA_PESSOA_NO_DIA, nome: 'ausência', setor: 'RH' },
  ocorrencias_detalhe: { leem: DP, de: DA_PESSOA_NO_DIA, trilha: 'nunca', metadeDe: 'ocorrencias' },
  ocorrencias_saude: { leem: DP, de: DA_PESSOA, trilha: 'nunca' },
  cadastros_saude: { leem: EQUIPE, nome: 'profissional ou clínica de saúde', setor: 'RH' },
  afastamentos_inss: { leem: DP, de: DA_PESSOA, nome: 'afastamento', setor: 'RH' },
  ferias: { leem: EQUIPE, linhas: DO_COLABORADOR, de: DA_PESSOA, nome: 'férias', setor: 'RH' },
  decimos_fechados: { leem: FOLHA, de: DA_EMPRESA, nome: '13º salário', setor: 'RH' },
  decimos_fechados_linhas: { leem: FOLHA, de: DA_EMPRESA },
  rescisoes: { leem: FOLHA, de: DA_PESSOA, nome: 'rescisão', setor: 'RH' },

  // Governo
  esocial_eventos: { leem: DP, de: DA_EMPRESA, nome: 'evento do eSocial', setor: 'RH' },
  esocial_por_gerar: { leem: DP, de: DA_EMPRESA },
  esocial_lotes: { leem: DP, de: DA_EMPRESA },
  esocial_competencias: { leem: FOLHA, de: DA_EMPRESA },
  esocial_config: { leem: DP, de: { empresas: CAMPO_ID }, nome: 'ajuste do eSocial', setor: 'RH' },
  esocial_tabelas: { leem: DP, de: DA_EMPRESA, nome: 'tabela do eSocial', setor: 'RH' },
  esocial_totalizadores: { leem: FOLHA, de: DA_EMPRESA },
  esocial_trilha: { leem: DP, de: DA_EMPRESA },
  esocial_transferencias: { leem: DP, de: { empresas: ['empresaOrigemId', 'empresaDestinoId'] } },
  esocial_baixas: { leem: DP, de: { empresas: CAMPO_ID } },
  esocial_baixa_eventos: { leem: DP, de: DA_EMPRESA },
  esocial_baixa_pessoas: { leem: DP, de: DA_EMPRESA },
  reinf_config: { leem: FOLHA, de: { empresas: CAMPO_ID }, nome: 'ambiente da Reinf', setor: 'RH' },
  reinf_eventos: { leem: FOLHA, de: DA_EMPRESA, nome: 'evento da Reinf', setor: 'RH' },

  // Benefícios
  beneficios_pedidos: { leem: FOLHA, de: DA_EMPRESA, nome: 'pedido de benefício', setor: 'RH' },
  beneficios_pedidos_linhas: { leem: FOLHA, de: DA_EMPRESA },
  beneficios_pedidos_blocos: { leem: FOLHA, de: DA_EMPRESA },
  beneficios_pedidos_contas: { leem: FOLHA, de: DA_EMPRESA },
  beneficios_apuracoes: { leem: FOLHA, de: DA_EMPRESA, nome: 'apuração de benefício', setor: 'RH' },
  beneficios_apuracoes_lotes: { leem: FOLHA, de: DA_EMPRESA },
  beneficios_extratos: { leem: FOLHA, de: DA_EMPRESA },
  beneficios_envios: { leem: FOLHA, de: DA_EMPRESA },
  beneficios_api: { leem: FOLHA, de: DA_EMPRESA },

  // Rondas, escoltas e equipe na rua
  rondas: { leem: OPERACAO, linhas: DA_RONDA_E_DO_CLIENTE, de: DO_LOCAL, nome: 'ronda', setor: 'Operações' },
  rondas_execucoes: {
    leem: OPERACAO,
    linhas: DA_RONDA_E_DO_CLIENTE,
    de: DO_LOCAL,
    nome: 'ronda feita',
    setor: 'Operações',
    podeCalar: true,
  },
  rondas_sem_trilha: { leem: OPERACAO, linhas: DA_RONDA_E_DO_CLIENTE, de: DO_LOCAL },
  rondas_justificativas: {
    leem: OPERACAO,
    linhas: DA_RONDA_E_DO_CLIENTE,
    de: DO_LOCAL,
    nome: 'justificativa de ronda',
    setor: 'Operações',
  },
  rondas_alteracoes: {
    leem: OPERACAO,
    linhas: DA_RONDA,
    de: DO_LOCAL,
    nome: 'alteração achada na ronda',
    setor: 'Operações',
  },
  rondas_fotos: {
    leem: OPERACAO,
    linhas: DA_RONDA_E_DO_CLIENTE,
    de: DO_LOCAL,
    nome: 'foto da ronda',
    setor: 'Operações',
  },
  rondas_resumos: { leem: OPERACAO, de: DO_LOCAL },
  rondas_equipe: { leem: OPERACAO, linhas: { Colaborador: [CAMPO_ID, '==', 'postoId'] }, de: DO_POSTO },
  escoltas: {
    leem: OPERACAO,
    linhas: DA_GUARNICAO,
    de: { clientes: 'clienteId' },
    nome: 'escolta',
    setor: 'Operações',
  },
  escoltas_eventos: {
    leem: OPERACAO,
    linhas: DA_GUARNICAO,
    de: DA_ESCOLTA,
    nome: 'registro da escolta',
    setor: 'Operações',
  },
  escoltas_alertas: { leem: OPERACAO, linhas: DA_GUARNICAO, de: DA_ESCOLTA },
  equipe_localizacoes: { leem: OPERACAO, linhas: COM_O_UID_NO_ID, de: DE_QUEM_ANDA, trilha: 'nunca' },
  equipe_rastro: { leem: OPERACAO, linhas: paraTodos(['uid', '==', 'uid']), de: DE_QUEM_ANDA, trilha: 'nunca' },
  equipe_pings: { leem: OPERACAO, linhas: COM_O_UID_NO_ID, trilha: 'nunca' },
  equipe_avisos: {
    leem: OPERACAO,
    linhas: COM_O_UID_NO_ID,
    nome: 'aviso da central',
    setor: 'Operações',
    podeCalar: true,
  },
  mensagens: {
    leem: OPERACAO,
    linhas: paraTodos(['threadUid', '==', 'uid']),
    nome: 'mensagem',
    setor: 'Operações',
    podeCalar: true,
  },

  // Checklists, visitas e serviços
  checklists: { leem: QUEM_TRABALHA, de: DO_LOCAL, nome: 'checklist', setor: 'Operações' },
  checklists_execucoes: {
    leem: EQUIPE,
    linhas: SEU_OU_DO_POSTO,
    de: DO_LOCAL,
    nome: 'checklist feito',
    setor: 'Operações',
  },
  checklists_assinaturas: {
    leem: EQUIPE,
    linhas: SEU_OU_DO_POSTO,
    de: DO_LOCAL,
    nome: 'assinatura do checklist',
    setor: 'Operações',
  },
  checklists_acoes: {
    leem: EQUIPE,
    linhas: { Colaborador: ['responsavelUid', '==', 'uid'] },
    de: DO_LOCAL,
    nome: 'ação de checklist',
    setor: 'Operações',
  },
  rotas_visitas: { leem: EQUIPE, linhas: DO_SUPERVISOR, de: DOS_LOCAIS, nome: 'rota de visitas', setor: 'Operações' },
  visitas_execucoes: {
    leem: EQUIPE,
    linhas: DO_SUPERVISOR,
    de: DOS_LOCAIS,
    nome: 'visita',
    setor: 'Operações',
    podeCalar: true,
  },
  visitas_sem_trilha: { leem: EQUIPE, de: DOS_LOCAIS },
  visitas_envios: { leem: CONTAS_E_OPERACAO, linhas: DO_SUPERVISOR, de: DO_LOCAL },
  ordens_servico: { leem: EQUIPE, de: DA_EMPRESA_NO_LOCAL, nome: 'ordem de serviço', setor: 'Operações' },
  ordens_servico_modelos: { leem: EQUIPE, nome: 'modelo de ordem de serviço', setor: 'Operações' },
  ordens_servico_numeros: {
    leem: EQUIPE,
    nome: 'numeração das ordens de serviço',
    setor: 'Operações',
    contaSeEm: 'ordens_servico',
  },
  chamados: { leem: EQUIPE, linhas: DO_CLIENTE, de: DO_LOCAL, nome: 'chamado', setor: 'Operações' },
  auditorias: { leem: EQUIPE, linhas: DO_CLIENTE, de: DO_LOCAL, nome: 'auditoria', setor: 'Operações' },

  // Frota
  veiculos: { leem: QUEM_TRABALHA, de: DA_EMPRESA, nome: 'veículo', setor: 'Patrimônio' },
  vistorias: { leem: EQUIPE, linhas: DE_QUEM_PARTICIPA, de: DO_VEICULO, nome: 'vistoria', setor: 'Patrimônio' },
  abastecimentos: {
    leem: EQUIPE,
    linhas: DE_QUEM_PARTICIPA,
    de: DO_VEICULO,
    nome: 'abastecimento',
    setor: 'Patrimônio',
  },
  frota_condutores: {
    leem: EQUIPE,
    linhas: { Colaborador: [CAMPO_ID, '==', 'uid'] },
    nome: 'condutor',
    setor: 'Patrimônio',
  },
  frota_multas: { leem: EQUIPE, de: DO_VEICULO, nome: 'multa', setor: 'Patrimônio' },
  frota_manutencoes: {
    leem: EQUIPE,
    linhas: { Colaborador: ['criadoPorUid', '==', 'uid'] },
    de: DO_VEICULO,
    nome: 'manutenção',
    setor: 'Patrimônio',
  },
  frota_assinaturas: { leem: EQUIPE, linhas: DE_QUEM_PARTICIPA, de: DO_VEICULO, trilha: 'nunca' },
  frota_estados: { leem: QUEM_TRABALHA, de: DO_VEICULO, trilha: 'nunca' },

  // Almoxarifado e patrimônio
  almox_itens: { leem: ESTOQUE, nome: 'item do almoxarifado', setor: 'Patrimônio' },
  almox_locais: { leem: ESTOQUE, nome: 'local do almoxarifado', setor: 'Patrimônio' },
  almox_saldos: { leem: ESTOQUE },
  almox_documentos: { leem: ESTOQUE, de: DO_DESTINO, nome: 'documento do almoxarifado', setor: 'Patrimônio' },
  almox_movimentos: { leem: ESTOQUE, de: DO_DESTINO },
  almox_requisicoes: { leem: ESTOQUE, de: DO_DESTINO, nome: 'requisição', setor: 'Patrimônio' },
  almox_contagens: { leem: ESTOQUE, nome: 'contagem de estoque', setor: 'Patrimônio' },
  almox_pessoas: { leem: ESTOQUE, nome: 'tamanho de uniforme', setor: 'Patrimônio' },
  almox_assinaturas: { leem: ESTOQUE, de: DO_DESTINO, nome: 'assinatura de entrega', setor: 'Patrimônio' },
  almox_por_lancar: { leem: ESTOQUE, de: DO_DESTINO, nome: 'documento por lançar', setor: 'Patrimônio' },
  almox_posses: { leem: ESTOQUE, de: DO_DESTINO, nome: 'material com alguém', setor: 'Patrimônio' },
  estoque: { leem: ESTOQUE, nome: 'item de estoque', setor: 'Patrimônio' },
  ativos: {
    leem: ESTOQUE,
    de: { clientes: 'clienteId', postos: 'postoBaseId' },
    nome: 'bem',
    setor: 'Patrimônio',
    podeCalar: ['etiquetaImpressaEm'],
  },
  ativos_eventos: { leem: ESTOQUE, de: DO_BEM, nome: 'movimentação do bem', setor: 'Patrimônio' },
  ativos_faltas: { leem: ESTOQUE, de: DO_POSTO, nome: 'reposição no posto', setor: 'Patrimônio' },
  patrimonio_anexos: { leem: ESTOQUE, de: DO_BEM, nome: 'anexo do bem', setor: 'Patrimônio' },
  patrimonio_auditorias: {
    leem: ESTOQUE,
    de: DO_LOCAL,
    nome: 'auditoria do patrimônio',
    setor: 'Patrimônio',
    podeCalar: true,
  },
  patrimonio_os: { leem: ESTOQUE, de: DO_BEM, nome: 'ordem de manutenção', setor: 'Patrimônio' },
  patrimonio_papeis: { leem: ESTOQUE, de: DO_LOCAL, nome: 'papel do patrimônio', setor: 'Patrimônio' },

  // Faturamento
  contratos: { leem: EQUIPE, de: DA_EMPRESA_E_DO_CLIENTE, nome: 'contrato', setor: 'Comercial' },
  contratos_documentos: { leem: DINHEIRO, de: DO_CONTRATO, nome: 'documento do contrato', setor: 'Comercial' },
  contratos_encerramentos: { leem: EQUIPE, de: DO_CONTRATO, nome: 'encerramento de contrato', setor: 'Comercial' },
  faturas: { leem: DINHEIRO, linhas: DO_CLIENTE, de: DA_EMPRESA_E_DO_CLIENTE, nome: 'fatura', setor: 'Financeiro' },
  faturas_cobranca: {
    leem: DINHEIRO,
    de: { empresas: doDono('faturas', 'faturaId'), clientes: 'clienteId' },
    nome: 'acordo de cobrança',
    setor: 'Financeiro',
  },
  portal_financeiro_acessos: { leem: DINHEIRO, de: { clientes: 'clienteId' } },
  cobrancas_agrupadas: {
    leem: DINHEIRO,
    linhas: { Cliente: ['pagadorClienteId', '==', 'clienteId'] },
    de: { empresas: 'empresaId', clientes: 'pagadorClienteId' },
    nome: 'cobrança',
    setor: 'Financeiro',
  },
  // De quem alcança a empresa que o contrato tinha no mês.
  medicoes: {
    leem: DINHEIRO,
    de: { empresas: { ...doDono('contratos', 'contratoId'), noDiaDe: 'competencia' }, clientes: 'clienteId' },
    nome: 'medição',
    setor: 'Financeiro',
  },
  notas_fiscais: { leem: DINHEIRO, de: DA_EMPRESA_E_DO_CLIENTE, nome: 'nota fiscal', setor: 'Financeiro' },
  faturamento_aprovacoes: {
    leem: DINHEIRO,
    de: DA_EMPRESA_E_DO_CLIENTE,
    nome: 'aprovação do faturamento',
    setor: 'Financeiro',
  },
  faturamento_lotes: { leem: DINHEIRO, nome: 'lote de faturamento', setor: 'Financeiro' },

  // Vendas
  // A história do lead conta o valor da proposta: é de quem alcança a empresa que a fez.
  oportunidades: {
    leem: DINHEIRO,
    de: { empresas: doDono('propostas', 'propostaId'), clientes: 'clienteId' },
    nome: 'lead',
    setor: 'Comercial',
  },
  propostas: { leem: DINHEIRO, de: DA_EMPRESA_E_DO_CLIENTE, nome: 'proposta', setor: 'Comercial' },
  propostas_em_lista: { leem: DINHEIRO, de: DA_EMPRESA_E_DO_CLIENTE },
  propostas_apresentacoes: { leem: DINHEIRO, nome: 'apresentação de proposta', setor: 'Comercial' },
  propostas_leituras: {
    leem: DINHEIRO,
    de: { empresas: doDono('propostas', 'propostaId'), clientes: doDono('propostas', 'propostaId', 'clienteId') },
  },
  propostas_textos: { leem: DINHEIRO, nome: 'texto de proposta', setor: 'Comercial' },
  propostas_textos_historico: { leem: DINHEIRO, nome: 'versão dos textos de proposta', setor: 'Comercial' },
  apresentacoes_imagens: { leem: DINHEIRO, nome: 'imagem de apresentação', setor: 'Comercial' },
  planilhas_custo: { leem: DINHEIRO, de: DA_EMPRESA_E_DO_CLIENTE, nome: 'planilha de custo', setor: 'Comercial' },
  comissoes_regras: {
    leem: DINHEIRO,
    de: { empresas: doDono('contratos', 'contratoId'), clientes: doDono('contratos', 'contratoId', 'clienteId') },
    nome: 'regra de comissão',
    setor: 'Comercial',
  },
  indicadores_operacao: { leem: DINHEIRO },

  // Financeiro
  despesas: { leem: DINHEIRO, de: DA_EMPRESA, nome: 'despesa', setor: 'Financeiro' },
  contas_fixas: { leem: DINHEIRO, de: DA_EMPRESA, nome: 'conta fixa', setor: 'Financeiro' },
  contas_financeiras: {
    leem: DINHEIRO,
    de: DA_EMPRESA,
    nome: 'conta financeira',
    setor: 'Financeiro',
    trilha: 'sempre',
  },
  caixa_movimentos: { leem: DINHEIRO, de: DA_CONTA, nome: 'movimento de caixa', setor: 'Financeiro' },
  transferencias: {
    leem: DINHEIRO,
    de: { empresas: 'empresasDasContas[]' },
    nome: 'transferência',
    setor: 'Financeiro',
  },
  mutuos_contratos: { leem: DINHEIRO, de: { empresas: ['a', 'b'] }, nome: 'mútuo', setor: 'Financeiro' },
  extratos_importados: { leem: DINHEIRO, de: DA_CONTA, nome: 'extrato', setor: 'Financeiro' },
  conciliacoes: { leem: DINHEIRO, de: DA_CONTA, nome: 'conciliação', setor: 'Financeiro' },
  conciliacoes_lotes: { leem: DINHEIRO, de: { empresas: doDono('conciliacoes', 'sessaoId') } },
  financeiro_apagados: { leem: DINHEIRO, de: DA_EMPRESA },
  financeiro_fechamentos: { leem: DINHEIRO, nome: 'fechamento do mês', setor: 'Financeiro' },
  orcamentos: { leem: DINHEIRO, nome: 'orçamento', setor: 'Financeiro' },
  financeiro_config: { leem: DINHEIRO, nome: 'ajuste do financeiro', setor: 'Financeiro' },
  centros_custo: { leem: COMPRAS, nome: 'centro de custo', setor: 'Financeiro' },
  compras: { leem: COMPRAS, de: DA_EMPRESA, nome: 'compra', setor: 'Financeiro' },
  fornecedores: { leem: COMPRAS, nome: 'fornecedor', setor: 'Financeiro', trilha: 'sempre' },
  despesas_campo: {
    leem: DINHEIRO,
    linhas: DE_QUEM_GASTOU,
    de: DA_PESSOA_OU_DA_EMPRESA,
    nome: 'despesa de campo',
    setor: 'Financeiro',
  },
  despesas_campo_fotos: {
    leem: DINHEIRO,
    linhas: DE_QUEM_GASTOU,
    de: DA_PESSOA_OU_DA_EMPRESA,
    nome: 'foto da despesa de campo',
    setor: 'Financeiro',
  },
  aprovacoes: {
    leem: DINHEIRO,
    linhas: paraTodos(['aprovadores', 'array-contains', 'uid']),
    de: DA_EMPRESA,
    nome: 'aprovação',
    setor: 'Administração',
  },
  aprovacoes_decisoes: { leem: DINHEIRO, de: DA_EMPRESA },
  aprovacoes_substituicoes: {
    leem: SO_ADMIN,
    linhas: paraTodos(['participantes', 'array-contains', 'uid']),
    nome: 'substituição de aprovador',
    setor: 'Administração',
  },
  extratos_atividades: { leem: DINHEIRO, de: DA_EMPRESA, nome: 'atividade no extrato', setor: 'Financeiro' },
  bancos_conexoes: { leem: DINHEIRO, nome: 'conexão com o banco', setor: 'Financeiro' },
  bancos_transacoes: { leem: DINHEIRO, de: DA_CONTA },

  // Eventos
  eventos: { leem: EQUIPE_E_APARELHOS, de: DA_CASA, nome: 'evento', setor: 'Eventos' },
  eventos_em_lista: { leem: EQUIPE, de: DA_CASA },
  eventos_modelos: { leem: EQUIPE, nome: 'modelo de evento', setor: 'Eventos' },
  eventos_assinaturas: { leem: EQUIPE, de: DA_CASA },
  eventos_locais: { leem: EQUIPE_E_APARELHOS, de: { casas: CAMPO_ID }, nome: 'casa de eventos', setor: 'Eventos' },
  eventos_clientes: { leem: EQUIPE, nome: 'cliente de eventos', setor: 'Eventos' },
  eventos_presencas: {
    leem: EQUIPE_E_APARELHOS,
    de: DA_CASA,
    nome: 'presença',
    setor: 'Eventos',
    trilha: 'so-de-pessoas',
    podeCalar: true,
  },
  eventos_tentativas: {
    leem: EQUIPE_E_APARELHOS,
    de: DA_CASA,
    nome: 'tentativa na porta',
    setor: 'Eventos',
    podeCalar: true,
  },
  eventos_fotos: { leem: EQUIPE_E_APARELHOS, de: DA_CASA, nome: 'foto da porta', setor: 'Eventos' },
  eventos_fotos_em_lista: { leem: EQUIPE, de: DA_CASA },
  eventos_ocorrencias: { leem: EQUIPE, de: DA_CASA, nome: 'ocorrência do evento', setor: 'Eventos' },
  eventos_rotas: { leem: EQUIPE, nome: 'rota da noite', setor: 'Eventos' },
  eventos_rotas_execucoes: {
    leem: EQUIPE,
    de: DAS_CASAS,
    nome: 'rota da noite feita',
    setor: 'Eventos',
    podeCalar: true,
  },
  eventos_rota_fotos: { leem: EQUIPE, de: DA_CASA, nome: 'foto da rota da noite', setor: 'Eventos' },
  eventos_trocas: {
    leem: EQUIPE_E_APARELHOS,
    de: DA_CASA,
    nome: 'substituição na porta',
    setor: 'Eventos',
    podeCalar: true,
  },
  eventos_fechamentos: { leem: EQUIPE, de: DA_CASA, nome: 'relatório da noite', setor: 'Eventos' },
  eventos_fechamentos_em_lista: { leem: EQUIPE, de: DA_CASA },
  eventos_fechamento_fotos: { leem: EQUIPE, de: DA_CASA, nome: 'foto do relatório da noite', setor: 'Eventos' },
  eventos_fechamento_versoes: { leem: EQUIPE, de: DA_CASA },
  eventos_autorizadores_troca: { leem: ['Admin', 'Dispositivo'] },
  eventos_valores: { leem: DINHEIRO, de: DA_CASA, nome: 'valores do evento', setor: 'Eventos' },
  eventos_precos: { leem: DINHEIRO, nome: 'preço de eventos', setor: 'Eventos' },
  eventos_diarias: { leem: DINHEIRO, de: DA_CASA },
  eventos_remessas: { leem: DINHEIRO, de: DAS_CASAS, nome: 'remessa de pagamento', setor: 'Eventos' },
  eventos_remessas_arquivos: { leem: SO_O_SERVIDOR },
  eventos_faturas: { leem: DINHEIRO, de: DAS_CASAS, nome: 'fatura de evento', setor: 'Eventos' },
  prestadores: { leem: EQUIPE_E_APARELHOS, nome: 'prestador', setor: 'Eventos' },
  prestadores_historico: { leem: EQUIPE, nome: 'mudança no cadastro do prestador', setor: 'Eventos' },
  prestadores_fiscal: { leem: FOLHA, nome: 'dados fiscais do prestador', setor: 'Eventos' },
  cadastro_bloqueios: { leem: EQUIPE, nome: 'bloqueio de cadastro', setor: 'Eventos' },
  terceiros: { leem: EQUIPE, nome: 'terceiro', setor: 'Eventos' },
  terceiros_pessoas: { leem: EQUIPE, nome: 'pessoa de terceiro', setor: 'Eventos' },
  terceiros_acessos: { leem: EQUIPE_E_APARELHOS, de: DA_CASA, nome: 'entrada ou saída de terceiro', setor: 'Eventos' },
  terceiros_credenciais: { leem: EQUIPE_E_APARELHOS, de: DA_CASA },
  prestadores_links: { leem: SO_O_SERVIDOR },
  terceiros_rostos: { leem: SO_O_SERVIDOR },
  terceiros_segredos: { leem: SO_O_SERVIDOR },

  // Assinaturas e documentos
  assinaturas: { leem: ASSINATURAS, de: DAS_EMPRESAS, nome: 'assinatura', setor: 'Administração' },
  assinaturas_historico: { leem: ASSINATURAS, de: DAS_EMPRESAS },
  assinaturas_guardas: { leem: ASSINATURAS, de: DAS_EMPRESAS },
  assinaturas_exclusoes: { leem: SO_ADMIN, de: DAS_EMPRESAS },
  assinaturas_contatos: { leem: ASSINATURAS, nome: 'contato de assinatura', setor: 'Administração' },
  assinaturas_grupos: { leem: ASSINATURAS, nome: 'grupo de contatos de assinatura', setor: 'Administração' },
  assinaturas_pastas: { leem: ASSINATURAS, nome: 'pasta de assinaturas', setor: 'Administração' },
  assinaturas_etiquetas: { leem: ASSINATURAS, nome: 'etiqueta de assinaturas', setor: 'Administração' },
  assinaturas_modelos: { leem: ASSINATURAS, nome: 'modelo de assinatura', setor: 'Administração' },
  documentos: { leem: EQUIPE, nome: 'documento', setor: 'Administração' },
  documentos_emitidos: { leem: FOLHA, de: DA_EMPRESA, nome: 'documento emitido', setor: 'Administração' },
  modelos_documentos: { leem: EQUIPE, nome: 'modelo de documento', setor: 'Administração', podeCalar: true },
  modelos_documentos_versoes: { leem: EQUIPE, nome: 'versão de modelo de documento', setor: 'Administração' },
  cartas_apresentacao: { leem: DP, de: DA_EMPRESA_NO_LOCAL, nome: 'carta de apresentação', setor: 'RH' },
  cartas_apresentacao_numeracao: { leem: DP },
  crachas_emitidos: { leem: SO_O_SERVIDOR, nome: 'crachá', setor: 'Administração' },

  // Portal do colaborador
  documentos_publicados: {
    leem: DP,
    linhas: DO_COLABORADOR,
    de: DA_PESSOA,
    nome: 'documento do portal',
    setor: 'RH',
    podeCalar: true,
  },
  respostas_dos_publicados: { leem: DP, linhas: DO_COLABORADOR, de: DA_PESSOA },
  papeis_respondidos: {
    leem: FOLHA,
    linhas: DO_COLABORADOR,
    de: DO_PAPEL_RESPONDIDO,
    nome: 'papel que deu lugar a outro',
    setor: 'RH',
  },
  papeis_respondidos_resumos: { leem: FOLHA, linhas: DO_COLABORADOR, de: DO_PAPEL_RESPONDIDO },
  portal_pessoas: { leem: DP, de: DA_PESSOA, nome: 'acesso ao portal', setor: 'RH' },
  portal_pedidos: { leem: DP, de: DA_PESSOA, nome: 'pedido do portal', setor: 'RH' },
  portal_marcas: { leem: [...DP, 'Colaborador'], de: { empresas: CAMPO_ID }, trilha: 'nunca' },
  portal_respostas_anteriores: { leem: DP, de: DA_PESSOA, nome: 'resposta a documento do portal', setor: 'RH' },

  // Comunicação
  avisos: { leem: QUEM_TRABALHA_E_APARELHOS, nome: 'aviso', setor: 'Administração' },
  feedbacks: { leem: EQUIPE, de: DO_DIA_NO_POSTO, nome: 'avaliação de cliente', setor: 'Operações' },
  emails_enviados: { leem: SO_ADMIN, de: DA_ORIGEM },
  avisos_a_pessoas: { leem: SO_ADMIN, de: DA_PESSOA },
  wa_conversas: { leem: SO_ADMIN, de: DA_PESSOA, trilha: 'nunca' },
  wa_mensagens: { leem: SO_ADMIN, de: { empresas: doDono('wa_conversas', 'conversaId', 'empresaDaPessoa') } },
  wa_fila: { leem: SO_ADMIN, de: DA_ORIGEM, trilha: 'nunca' },
  wa_qr_conversas: { leem: SO_ADMIN, de: DA_PESSOA, trilha: 'nunca' },
  wa_qr_mensagens: { leem: SO_ADMIN, de: { empresas: doDono('wa_qr_conversas', 'conversaId', 'empresaDaPessoa') } },
  wa_qr_grupos: { leem: SO_ADMIN, de: DO_POSTO },

  // Gestor e contador
  gestor_cobrancas: {
    leem: SO_ADMIN,
    linhas: paraTodos(['destinatarioUid', '==', 'uid']),
    nome: 'cobrança do gestor',
    setor: 'Administração',
    podeCalar: true,
  },
  gestor_conhecimento: { leem: SO_ADMIN, nome: 'texto de cargo do gestor', setor: 'Administração' },
  gestor_relatorios: { leem: SO_ADMIN, nome: 'relatório do gestor', setor: 'Administração' },
  contabil_vinculos: { leem: SO_ADMIN, de: { empresas: 'empresas[]' } },
  contabil_acessos: {
    leem: SO_ADMIN,
    de: { empresas: 'empresas[]' },
    nome: 'acesso do contador',
    setor: 'Administração',
  },
  contabil_trilha: { leem: SO_ADMIN, de: DA_EMPRESA, trilha: 'nunca' },
  contabil_config: { leem: EQUIPE, nome: 'ajuste da central do contador', setor: 'Administração' },
  contabil_lotes: { leem: SO_ADMIN, de: DA_EMPRESA },
  contabil_divergencias: { leem: SO_ADMIN, de: DA_EMPRESA },
  contabil_atualizacoes: { leem: SO_ADMIN, de: DA_EMPRESA },
  contabil_fechamentos: { leem: SO_ADMIN, de: DA_EMPRESA },
  contabil_exportacoes: { leem: SO_ADMIN, de: DA_EMPRESA },
  contabil_solicitacoes: {
    leem: SO_ADMIN,
    linhas: DE_QUEM_PEDIU,
    de: DA_EMPRESA,
    nome: 'solicitação do contador',
    setor: 'Administração',
  },
  contabil_valores: { leem: EQUIPE, de: DA_EMPRESA, nome: 'valor do contador', setor: 'Administração' },
  contabil_agenda: { leem: FOLHA, de: DA_EMPRESA, nome: 'obrigação da agenda', setor: 'Administração' },
  // Só do contador, que não tem papel no ambiente: a sala diz quais ele lê.
  contabil_visoes: { leem: [], nome: 'visão do contador', setor: 'Administração' },
} satisfies Partial<Record<keyof Colecoes | DaRaiz, Colecao>>

/** O que não está aqui não se lê por papel: só quem o `acesso.ts` da sala disser. */
export const COLECOES: Readonly<Record<keyof typeof tabela, Colecao>> = tabela

/**
 * The entry point when the name is an arbitrary string. `Object.hasOwn` looks only at the table's
 * own keys: a direct index with 'constructor' or 'toString' would return something inherited from
 * `Object.prototype` and pass for an entry. The cast is needed because that check does not narrow
 * the string's type. An unknown name gives `undefined`, which callers must treat as "not described
 * here", not as open to everyone.
 */
export const linhaDaColecao = (colecao: string): Colecao | undefined =>
  Object.hasOwn(COLECOES, colecao) ? COLECOES[colecao as keyof typeof COLECOES] : undefined

/**
 * Falls back to the raw name in two cases: the collection is unknown, or its entry has no `nome`.
 * So 'postos' gives 'posto', and 'meses_fechados', listed without a name, gives 'meses_fechados'.
 * The names are singular and mostly lower case because they are meant to go inside a sentence.
 */
export const nomeDoTipo = (colecao: string): string => linhaDaColecao(colecao)?.nome ?? colecao
/**
 * 'rondas' gives 'Operações'; 'rondas_resumos', listed without an area, gives 'Outros', and so
 * does a name the table does not know. The result cannot tell those two apart: to find out whether
 * a collection is listed, call `linhaDaColecao`. The return type adds 'Outros' to `Setor`, so code
 * that switches on the areas has to handle it as well.
 */
export const setorDaColecao = (colecao: string): Setor | 'Outros' => linhaDaColecao(colecao)?.setor ?? 'Outros'
