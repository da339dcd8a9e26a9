import { type Dia, ehMes, type Mes, mesAnterior } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'

export interface RegraOpcional {
  /** A competência em que a comparação começou. */
  sombraDesde?: Mes | null
  sombraPor?: string | null
  ligadaEm?: string | null
  ligadaPor?: string | null
  /** Os meses em que já contou, antes de a desligarem. */
  contou?: MesesEmQueContou[]
}

export interface MesesEmQueContou {
  de: Mes
  ate: Mes
}

export const REGRAS_OPCIONAIS = ['soma', 'categoriaPorEmpresa', 'variosAcordos', 'abrangencia'] as const
export type NomeDaRegra = (typeof REGRAS_OPCIONAIS)[number]

/** `config/dp.enquadramentoSindical`. */
export interface ChavesDaRegua extends Partial<Record<NomeDaRegra, RegraOpcional>> {
  sombraDesde?: Mes | null
  sombraPor?: string | null
  chaveLigadaEm?: string | null
  chaveLigadaPor?: string | null
  chaveContou?: MesesEmQueContou[]
}

export interface ComAsChaves {
  enquadramentoSindical?: ChavesDaRegua
}

/** Põe uma regra a valer, ou não, qualquer que seja o estado dela: é como se compara uma pessoa com e sem. */
export interface RegrasImpostas {
  soma?: boolean
  valeCategoriaPorEmpresa?: boolean
  variosAcordos?: boolean
  abrangencia?: boolean
}

/** Cada regra conta da competência em que foi ligada em diante, e só com a chave; os vários acordos, só com a soma. */
export function regrasNaData(config: ComAsChaves, dia: Dia, impostas: RegrasImpostas = {}) {
  const conta = (regra: NomeDaRegra) => contaNoMes(config, regra, dia.slice(0, 7))
  const soma = impostas.soma ?? conta('soma')
  return {
    soma,
    valeCategoriaPorEmpresa: impostas.valeCategoriaPorEmpresa ?? conta('categoriaPorEmpresa'),
    valeVariosAcordos: impostas.variosAcordos ?? (soma && conta('variosAcordos')),
    valeAbrangencia: impostas.abrangencia ?? conta('abrangencia'),
  }
}

const SEM_A_CHAVE: Record<NomeDaRegra, string> = {
  soma: 'Ligue a chave dos sindicatos antes: a soma do acordo com a convenção só vale com ela.',
  variosAcordos: 'Ligue a chave dos sindicatos antes: os vários acordos só valem com ela.',
  abrangencia:
    'Ligue a chave dos sindicatos antes: a abrangência dos acordos só vale com ela (Sindicatos e convenções → Pessoas → "Virar a chave").',
  categoriaPorEmpresa: 'Ligue a chave dos sindicatos antes: a categoria por empresa só vale com ela.',
}

export type Interruptor = NomeDaRegra | 'chave'

/** A chave, na mesma forma das regras opcionais. */
export function estadoDoInterruptor({ enquadramentoSindical = {} }: ComAsChaves, qual: Interruptor): RegraOpcional {
  if (qual !== 'chave') return enquadramentoSindical[qual] ?? {}
  const { sombraDesde, sombraPor, chaveLigadaEm, chaveLigadaPor, chaveContou } = enquadramentoSindical
  return { sombraDesde, sombraPor, ligadaEm: chaveLigadaEm, ligadaPor: chaveLigadaPor, contou: chaveContou }
}

/** Cada um conta da competência em que foi ligado até à véspera da em que o desligaram. */
function contouNoMes(config: ComAsChaves, qual: Interruptor, competencia: Mes): boolean {
  const { ligadaEm, contou = [] } = estadoDoInterruptor(config, qual)
  const desde = diaNoFuso(ligadaEm).slice(0, 7)
  // Da chave, basta haver o que dizer; uma regra sem data que se leia não conta.
  const ligada = desde ? desde <= competencia : qual === 'chave' && !!ligadaEm?.trim()
  return ligada || contou.some(({ de, ate }) => de <= competencia && competencia <= ate)
}

export const chaveLigada = (config: ComAsChaves, competencia: Mes): boolean => contouNoMes(config, 'chave', competencia)

/** Algum mês se julga pela régua: quem ainda não sabe qual vai pedir lê o cadastro dela. */
export const chaveJaContou = (config: ComAsChaves): boolean => {
  const { ligadaEm, contou } = estadoDoInterruptor(config, 'chave')
  return !!ligadaEm?.trim() || !!contou?.length
}

const contaNoMes = (config: ComAsChaves, regra: NomeDaRegra, competencia: Mes): boolean =>
  chaveLigada(config, competencia) && contouNoMes(config, regra, competencia)

/** Os que contam na competência; nenhum com a chave desligada. */
export const interruptoresDoMes = (config: ComAsChaves, competencia: Mes): Interruptor[] =>
  chaveLigada(config, competencia)
    ? ['chave', ...REGRAS_OPCIONAIS.filter(regra => contaNoMes(config, regra, competencia))]
    : []

/** As chaves em que, na competência, contam só estes. */
export function chavesDosInterruptores(interruptores: readonly Interruptor[], competencia: Mes): ChavesDaRegua {
  const ligadaEm = `${competencia}-15T12:00:00.000Z`
  return Object.fromEntries(
    interruptores.map(qual => (qual === 'chave' ? ['chaveLigadaEm', ligadaEm] : [qual, { ligadaEm }])),
  )
}

export function oQueImpedeDeLigar(config: ComAsChaves, qual: Interruptor, competencia: Mes): string | null {
  if (qual !== 'chave' && !chaveLigada(config, competencia)) return SEM_A_CHAVE[qual]
  if (qual === 'variosAcordos' && !estadoDoInterruptor(config, 'soma').ligadaEm?.trim())
    return 'Ligue antes a soma do acordo com a convenção: os vários acordos só valem com ela.'
  const { sombraDesde } = estadoDoInterruptor(config, qual)
  return sombraDesde && sombraDesde < competencia
    ? null
    : 'Compare uma competência inteira antes de ligar (comece a comparação e ligue a partir da competência seguinte).'
}

/** O mês em que se desliga volta à conta de antes; os que já tinham passado ficam como eram, estejam fechados ou não. */
export function mesesDepoisDeDesligar({ ligadaEm, contou }: RegraOpcional, competencia: Mes) {
  const de = diaNoFuso(ligadaEm).slice(0, 7)
  return de && de < competencia ? [...(contou ?? []), { de, ate: mesAnterior(competencia) }] : contou
}

export interface PedidoDeMudanca {
  config: ComAsChaves
  acao: 'comparar' | 'ligar' | 'desligar'
  quem: string | null
  agoraISO: string
  hoje: Dia
}

export type MudancaDasChaves = { patch: Required<ComAsChaves> } | { erro: string }

function mudar(qual: Interruptor, { config, acao, quem, agoraISO, hoje }: PedidoDeMudanca): MudancaDasChaves {
  const competencia = hoje.slice(0, 7)
  if (!ehMes(competencia)) return { erro: 'A data de hoje não é uma data.' }
  if (acao === 'ligar') {
    const erro = oQueImpedeDeLigar(config, qual, competencia)
    if (erro) return { erro }
    if (!diaNoFuso(agoraISO)) return { erro: 'O instante da ligação não é uma data.' }
  }
  const atuais = config.enquadramentoSindical
  const [em, por] = acao === 'ligar' ? [agoraISO, quem] : [null, null]
  const meses = acao === 'desligar' ? mesesDepoisDeDesligar(estadoDoInterruptor(config, qual), competencia) : undefined
  const ligacao =
    qual === 'chave'
      ? { chaveLigadaEm: em, chaveLigadaPor: por, ...(meses && { chaveContou: meses }) }
      : { ligadaEm: em, ligadaPor: por, ...(meses && { contou: meses }) }
  const campos = acao === 'comparar' ? { sombraDesde: competencia, sombraPor: quem } : ligacao
  const novas = qual === 'chave' ? campos : { [qual]: { ...atuais?.[qual], ...campos } }
  return { patch: { enquadramentoSindical: { ...atuais, ...novas } } }
}

export const mudarChave = (pedido: PedidoDeMudanca) => mudar('chave', pedido)
export const mudarSoma = (pedido: PedidoDeMudanca) => mudar('soma', pedido)
export const mudarCategoriaPorEmpresa = (pedido: PedidoDeMudanca) => mudar('categoriaPorEmpresa', pedido)
export const mudarVariosAcordos = (pedido: PedidoDeMudanca) => mudar('variosAcordos', pedido)
export const mudarAbrangencia = (pedido: PedidoDeMudanca) => mudar('abrangencia', pedido)
