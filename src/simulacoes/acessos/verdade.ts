import type { DadosCrus } from '@nuvem/comum/valores'
import type { PerfilDeUsuario, Permissoes } from '@/sessao/tipos'

export type Registro = DadosCrus & { id: string }
export type Registros = ReadonlyMap<string, ReadonlyMap<string, Registro>>

/** As listas de que uma pessoa não passa, ou de quem é uma coisa. Vazia: tudo, ou de todos. */
export type Alcance = Record<'empresas' | 'clientes' | 'postos' | 'casas', readonly string[]>

const TUDO: Alcance = { empresas: [], clientes: [], postos: [], casas: [] }
export const QUAIS = Object.keys(TUDO) as (keyof Alcance)[]

const juntas = (...listas: (readonly string[] | undefined)[]) => [...new Set(listas.flatMap(lista => lista ?? []))]

/**
 * A verdade. Um grupo sem limite não limita; dois somam-se. No modelo que soma, o que é da pessoa acrescenta-se ao do grupo; no
 * antigo, toma o lugar dele. Os clientes só se dizem na pessoa, e as casas não limitam quem administra. O tablet da porta só é de uma
 * casa, e o relógio, de nenhuma.
 */
export function limitesDe(perfil: PerfilDeUsuario, grupos: Permissoes[]) {
  const { role, permissoes: suas = {}, permissoesModelo, eventoLocalId } = perfil
  const efetivas = (campo: 'empresasPermitidas' | 'postosPermitidos' | 'casasPermitidas') => {
    const doGrupo = grupos.every(grupo => grupo[campo]?.length) ? juntas(...grupos.map(grupo => grupo[campo])) : []
    if (permissoesModelo === 'soma' && grupos.length && campo !== 'casasPermitidas')
      return doGrupo.length ? juntas(doGrupo, suas[campo]) : []
    return suas[campo]?.length ? suas[campo] : doGrupo
  }
  return {
    empresas: efetivas('empresasPermitidas'),
    clientes: suas.clientesPermitidos ?? [],
    postos: efetivas('postosPermitidos'),
    casas: role === 'Admin' ? [] : role === 'Dispositivo' ? [eventoLocalId ?? 'nenhuma'] : efetivas('casasPermitidas'),
  } satisfies Alcance
}

/** O papel de base e as áreas a mais: do que se lê, as da pessoa e as do grupo principal somam-se sempre. */
export function papeisDe({ role, permissoes: suas = {} }: PerfilDeUsuario, [grupo]: Permissoes[]) {
  const extras = juntas(grupo?.papeisExtras, suas.papeisExtras)
  if (role === 'Colaborador') return [role, ...extras.filter(um => um === 'Suprimentos')]
  return [role!, ...(role === 'Cliente' || role === 'Dispositivo' ? [] : extras)]
}

/** O que nem todo o escritório lê. */
const SO_DE_ALGUNS: readonly (readonly [colecoes: RegExp, ...papeis: string[]])[] = [
  [
    /^(funcionarios$|folhas_|adiantamentos_|decimos_|rescisoes|lancamentos_previa|recados_)/,
    'Admin',
    'RH',
    'Financeiro',
  ],
  [/^(ocorrencias_(detalhe|saude)|afastamentos_inss|portal_pedidos|esocial_eventos)/, 'Admin', 'RH'],
  [
    /^(despesas$|contas_f|caixa_|conciliac|extratos_|transferencias|mutuos_|notas_|medicoes|comissoes_)/,
    'Admin',
    'Financeiro',
  ],
  [/^(propostas|oportunidades|planilhas_custo|eventos_(valores|precos|remessas|faturas))/, 'Admin', 'Financeiro'],
]

/** O que um tablet, que qualquer um pode levar, precisa de ler para fazer o que faz. */
const DO_TABLET =
  /^(config|avisos|dispositivos|funcionarios_quadro|postos|escalas|turnos|pontos|clientes_nomes|biometria.*|eventos.*|prestadores|terceiros_.*)$/

/** Quem cuida do material tem de saber com quem ele está, e onde essa pessoa trabalha. */
const DO_MATERIAL = /^(escalas$|almox_|ativos|patrimonio)/

export interface Pode {
  perfil: PerfilDeUsuario
  papeis: readonly string[]
  limites: Alcance
}

/** Por que uma pessoa não vê um registro; vazio, se o vê. O que não é de ninguém em especial é de todo o escritório. */
export function porQueNaoVe({ perfil, papeis, limites }: Pode, colecao: string, registro: Registro, donos: Alcance) {
  const { role, clienteId, funcionarioId } = perfil
  if (role === 'Cliente') return donos.clientes.includes(clienteId!) ? [] : ['é de outro cliente']
  // A volta que se fez é de quem a fez, também pelos postos de que já não cuida.
  if (funcionarioId && registro.supervisorId === funcionarioId) return []
  const doPapel =
    SO_DE_ALGUNS.every(([quais, ...leem]) => !quais.test(colecao) || leem.some(um => papeis.includes(um))) &&
    (role !== 'Dispositivo' || DO_TABLET.test(colecao))
  const cuidaDoMaterial = papeis.includes('Suprimentos') && DO_MATERIAL.test(colecao)
  const dizDeOutro = !cuidaDoMaterial && (registro.funcionarioId || colecao === 'funcionarios')
  const seu = dizDeOutro ? JSON.stringify(registro).includes(`"${funcionarioId}"`) : doPapel
  const foraDe = QUAIS.filter(
    qual => limites[qual].length && donos[qual].length && !donos[qual].some(id => limites[qual].includes(id)),
  )
  return [...((role === 'Colaborador' ? seu : doPapel) ? [] : ['não é do papel']), ...foraDe]
}

/** O campo que diz de que outro registro um depende, e o que ele herda daí. */
const DEPENDE: Readonly<Record<string, readonly [colecao: string, ...quais: (keyof Alcance)[]]>> = {
  funcionarioId: ['funcionarios', 'empresas'],
  contratoId: ['contratos', 'empresas', 'clientes'],
  contaId: ['contas_financeiras', 'empresas'],
  veiculoId: ['veiculos', 'empresas'],
  faturaId: ['faturas', 'empresas', 'clientes'],
  propostaId: ['propostas', 'empresas', 'clientes'],
  escoltaId: ['escoltas', 'clientes'],
  ativoId: ['ativos', 'clientes', 'postos'],
  postoId: ['postos', 'clientes'],
  dePostoId: ['postos', 'clientes'],
}

/** Onde o id do registro é o da coisa de que ele fala. */
const FALA_DE: Readonly<Record<string, keyof Alcance>> = {
  empresas: 'empresas',
  esocial_config: 'empresas',
  reinf_config: 'empresas',
  portal_marcas: 'empresas',
  clientes: 'clientes',
  clientes_nomes: 'clientes',
  contatos_dos_clientes: 'clientes',
  postos: 'postos',
  postos_risco: 'postos',
  eventos_locais: 'casas',
}

/** O lugar, e o que se faz nele, não é de empresa nenhuma: só a gente e o contrato o são. */
const SEM_EMPRESA = /^(postos$|postos_risco|rondas|checklists|visitas|chamados|auditorias|escoltas|extras_tabela)/
/** O carro, o gasto e o papel da venda são da empresa e do cliente, estejam onde estiverem. */
const SEM_LUGAR = /^(veiculos|frota_|vistorias|abastecimentos|compras|despesas|contas_fixas|planilhas_custo)/
/** Quem trabalhou num posto, e quando: é do cliente que o posto tinha nesse dia, ainda que só depois se saiba qual era. */
const DIZ_O_POSTO = /^(turnos|extras$|pontos$|ocorrencias)/
/** O que aconteceu a um bem vai com ele, para onde ele for. */
const DIZ_O_BEM = /^(ativos_eventos|patrimonio_(anexos|os))$/
/** As férias de alguém, e o que se publicou para ele e ele respondeu, vão com ele para outra empresa. */
const DIZ_A_PESSOA = /^(ferias|documentos_publicados|respostas_dos_publicados|portal_respostas_anteriores)$/
/** Que um mês já se fechou, sabe-o quem muda qualquer coisa nele; e um relógio serve os postos de vários. */
const DE_TODOS = new Set(['meses_fechados', 'dispositivos'])
/** Nas noites, "cliente" é quem contrata a casa, e "empresa", quem fornece gente a ela. */
const DAS_NOITES = /^(eventos|terceiros|prestadores|biometria_eventos|cadastro_)/

/** O dia de que fala o que aconteceu, no horário daqui. O que vale de dia para dia não diz nenhum. */
function diaDe({ data, em, aDia, deISO }: Registro): string {
  const escrito = [data, em, aDia, deISO].find(um => typeof um === 'string')
  if (typeof escrito !== 'string' || escrito.length <= 10) return (escrito as string) ?? ''
  return new Date(Date.parse(escrito) - 3 * 3_600_000).toISOString().slice(0, 10)
}

/** De quem o posto era no dia em que aquilo aconteceu. */
function postoNoDia(posto: Registro, aconteceu: Registro): Registro {
  const dia = diaDe(aconteceu)
  const anteriores = (posto.anteriores ?? []) as { campo: string; ate: string; valor: string }[]
  const deEntao = dia && anteriores.find(({ campo, ate }) => campo === 'clienteId' && ate >= dia)
  return deEntao ? { ...posto, clienteId: deEntao.valor } : posto
}

const ids = (...valores: unknown[]): string[] =>
  valores.flat().filter((id): id is string => typeof id === 'string' && id !== '')

/** De quem é um registro, pelo que ele diz de si e pelo que dizem aqueles de que depende. */
export function donosDe(registros: Registros, colecao: string, registro: Registro): Alcance {
  if (DE_TODOS.has(colecao)) return TUDO
  const { destino, empresasDasContas } = registro as { destino?: Registro; empresasDasContas?: string[] }
  const diz: Record<keyof Alcance, string[]> = DAS_NOITES.test(colecao)
    ? { empresas: [], clientes: [], postos: [], casas: ids(registro.localId, registro.locaisIds) }
    : {
        empresas: ids(empresasDasContas ?? registro.empresaId, registro.empresas, destino?.empresaId),
        clientes: ids(registro.clienteId, registro.clientesIds, registro.pagadorClienteId, destino?.clienteId),
        postos: ids(registro.postoId, registro.postosIds, registro.postoBaseId, registro.dePostoId, destino?.postoId),
        casas: [],
      }
  if (DIZ_O_POSTO.test(colecao) && registro.postoId) diz.clientes = []
  if (DIZ_A_PESSOA.test(colecao)) diz.empresas = []
  if (DIZ_O_BEM.test(colecao)) diz.clientes = []
  const qualFala = FALA_DE[colecao]
  if (qualFala) diz[qualFala].push(registro.id)
  for (const [campo, [onde, ...quais]] of Object.entries(DEPENDE)) {
    const qual = campo === 'postoId' && qualFala === 'postos' ? registro.id : registro[campo]
    const outro = DAS_NOITES.test(colecao) ? undefined : registros.get(onde)?.get(String(qual))
    if (!outro || onde === colecao) continue
    const dele = donosDe(registros, onde, onde === 'postos' ? postoNoDia(outro, registro) : outro)
    for (const qual of quais) if (!diz[qual].length) diz[qual].push(...dele[qual])
  }
  if (SEM_EMPRESA.test(colecao)) diz.empresas = []
  return SEM_LUGAR.test(colecao)
    ? { ...diz, clientes: colecao === 'planilhas_custo' ? diz.clientes : [], postos: [] }
    : diz
}
