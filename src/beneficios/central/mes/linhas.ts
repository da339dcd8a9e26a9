/*
 * Builds a person's lines for the month, one for each benefit received, and derives from them the
 * totals, tags, badges, post groups and pages of the table. The account of the person is computed
 * once and shared by their lines. What is counted as being in the order rests on one rule, the
 * value to load minus the part without a card, so totals, tags and badges agree on who is in.
 * Apart from the building of the lines, these functions work on lines already complete, with their
 * pendencias filled in.
 */
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import type { Funcionario } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import type { Tom } from '@/data/ui/avisos/Selo'
import { seNaoTemPosto } from '@/escalas/jornada/semPosto'
import { type Beneficio, pessoaRecebeBeneficio } from '../../compraDeBeneficio'
import { oQueFaltaDizer } from '../../oQueFaltaDizer'
import type { BaseDoPedido } from '../../pedidos/baseDoPedido'
import { compraDaPessoa, contaDaPessoa } from '../../pedidos/compraDaPessoa'
import { BENEFICIOS } from '../../pedidos/estados'
import { MODOS_DE_TRANSPORTE } from '../../transporte/cartoes'
import { origemDoValorDoVt, registrosDe } from '../../transporte/valeTransporte'
import { codigosDePendencia, type LinhaDaCentral, PENDENCIAS, trabalhaForaDaVista } from './pendencias'

/**
 * A benefit the person does not receive has no key at all, unlike LinhasDoMes, where each benefit
 * has a list, possibly empty.
 */
export type LinhasDaPessoa = Partial<Record<Beneficio, LinhaDaCentral>>
export type LinhasDoMes = Readonly<Record<Beneficio, LinhaDaCentral[]>>

/**
 * Works on the ficha as noContratoDoMes returns it for the month, and uses that same func for
 * eligibility, calculation and notices, so the three cannot disagree about the contract.
 */
export function linhasDaPessoa(ficha: Funcionario, base: BaseDoPedido, competencia: Mes): LinhasDaPessoa {
  const func = noContratoDoMes(ficha, competencia)
  const recebe = BENEFICIOS.filter(beneficio => pessoaRecebeBeneficio(func, competencia, beneficio))
  // Leaves before the account is calculated, so someone with no benefit in the month costs nothing
  // more.
  if (!recebe.length) return {}
  // Passed on to compraDaPessoa for each benefit, so that VT, VA and VR start from the same days
  // and the same post.
  const conta = contaDaPessoa(func, base, competencia)
  const { compra, posto } = conta
  const { perfis } = base.noMes(competencia).config
  const faltaDizer = oQueFaltaDizer(func, { posto, perfis }, diaDeReferencia(competencia))
  // One text per leg, the mode's label followed by the description. An unknown mode or a blank
  // description is dropped from the text, but the leg still counts towards temRota.
  const trechos = registrosDe(func.valeTransporte?.trechos).map(({ modo, descricao }) =>
    [MODOS_DE_TRANSPORTE[modo], descricao].filter(Boolean).join(' '),
  )
  // The order matters: the line is first built with empty pendencias because codigosDePendencia
  // reads that field. Empty, it cannot yield the catch-all "outras", so its title does not end up
  // among the person's own notices. The real list goes into the copy that is returned.
  function linhaDe(beneficio: Beneficio): LinhaDaCentral {
    const linha: LinhaDaCentral = {
      ...compraDaPessoa(func, base, { competencia, beneficio }, conta),
      compra,
      trechos,
      temRota: trechos.length > 0,
      outroPerfilNoPosto: faltaDizer.some(({ falta }) => falta === 'perfil'),
      pendencias: [],
      origem: origemDoValorDoVt(func.valeTransporte, compra.vt.origemValor).texto,
      va: beneficio === 'VR' && recebe.includes('VA') ? compra.va : null,
    }
    // Notices about the days concern every benefit. After them come the transport ones for VT, or
    // those of the policy for the others.
    const daConta = [...compra.dias.avisos, ...(beneficio === 'VT' ? compra.vt.avisos : compra.politica.avisos)]
    // For someone who works out of the user's view the calculation's notices are dropped, and just
    // the titles of the remaining codes are kept. The Set further down removes a notice that
    // repeats a title.
    const avisos = trabalhaForaDaVista(linha) ? [] : daConta
    const titulos = codigosDePendencia(linha, beneficio).map(codigo => PENDENCIAS[codigo][0])
    return { ...linha, pendencias: [...new Set([...titulos, ...avisos])] }
  }
  return Object.fromEntries(recebe.map(beneficio => [beneficio, linhaDe(beneficio)]))
}

type Carga = Pick<LinhaDaCentral, 'carregarCentavos' | 'semCartao'>

/** O que não tem cartão em que carregar não entra em pedido nenhum. */
const valorNoPedido = ({ carregarCentavos, semCartao }: Carga): number =>
  carregarCentavos - (semCartao?.valorCentavos ?? 0)

/**
 * With 20000 to load and 5000 of it without a card, 15000 is left and the line is in. With the
 * whole 20000 lacking a card, nothing is left and it is out.
 */
export const entraNoPedido = (linha: Carga): boolean => valorNoPedido(linha) > 0

export const faltaCartao = ({ semCartao }: Pick<LinhaDaCentral, 'semCartao'>): boolean => !!semCartao?.valorCentavos

/**
 * Sums just the lines that are in the order, net of what has no card. Lines of 20000 with 5000
 * uncarded and 10000 with 10000 uncarded give noPedido 1 and carregarCentavos 15000. The discount
 * of a line left out is not summed either.
 */
export function totaisNoPedido(linhas: readonly LinhaDaCentral[]) {
  const dentro = linhas.filter(entraNoPedido)
  return {
    noPedido: dentro.length,
    carregarCentavos: dentro.reduce((soma, linha) => soma + valorNoPedido(linha), 0),
    descontoCentavos: dentro.reduce((soma, { descontoCentavos }) => soma + descontoCentavos, 0),
  }
}

export const ETIQUETAS = {
  'com-aviso': 'Com aviso',
  'sem-aviso': 'Sem aviso',
  fora: 'Fora do pedido',
  'sem-rota': 'Sem rota',
  'rota-nova': 'Rota nova a aprovar',
  'endereco-mudou': 'Casa ou posto mudou',
  'sem-cartao': 'Sem cartão',
  'pelo-perfil': 'Pelo perfil',
  'pela-convencao': 'Pela convenção',
} as const

/**
 * Each line gets exactly one of com-aviso and sem-aviso, and exactly one of pelo-perfil and
 * pela-convencao. The route and card tags are for VT alone, because the same func also stands
 * behind the person's other lines.
 */
export function etiquetasDaLinha(linha: LinhaDaCentral, beneficio: Beneficio): (keyof typeof ETIQUETAS)[] {
  const vt = beneficio === 'VT'
  const vale = linha.func.valeTransporte
  return (
    [
      linha.pendencias.length ? 'com-aviso' : 'sem-aviso',
      !entraNoPedido(linha) && 'fora',
      vt && !linha.temRota && 'sem-rota',
      vt && !!vale?.rotaProposta && 'rota-nova',
      vt && !!vale?.rotaDesatualizada && 'endereco-mudou',
      vt && !!linha.semCartao && 'sem-cartao',
      linha.recuo ? 'pelo-perfil' : 'pela-convencao',
    ] as const
  ).filter(etiqueta => etiqueta !== false)
}

interface SeloDaLinha {
  tom: Tom
  children: string
  title: string
}

/**
 * recuo means the convention did not supply the value. The tone then depends on whether a profile
 * was there to take its place: attention if so, grave if not.
 */
export function seloDaRegra({ recuo, convencao, porQueRecuo, compra }: LinhaDaCentral): SeloDaLinha {
  if (!recuo) return { tom: 'info', children: convencao || 'Convenção', title: convencao ?? '' }
  const title = [convencao, porQueRecuo].filter(Boolean).join(' — ')
  return compra.perfil
    ? { tom: 'atencao', children: 'Perfil · sem convenção', title }
    : { tom: 'grave', children: 'Sem convenção e sem perfil', title }
}

/**
 * Being out of the order comes before the notices, so a person with both shows as out. The title
 * takes the first reason available, from foraPorque down to the general explanation.
 */
export function seloDaSituacao(linha: LinhaDaCentral): SeloDaLinha {
  const { pendencias, foraPorque, semCartao, explicacao } = linha
  if (!entraNoPedido(linha))
    return { tom: 'grave', children: 'Fora do pedido', title: foraPorque || semCartao?.motivo || explicacao }
  if (!pendencias.length) return { tom: 'ok', children: 'Pronto', title: 'Nada a resolver para esta pessoa' }
  const children = pendencias.length === 1 ? '1 aviso' : `${pendencias.length} avisos`
  return { tom: 'atencao', children, title: pendencias.join('\n') }
}

export interface GrupoDoPosto {
  /**
   * The post's id, or blank for people with no post. It is also what paginarGrupos looks up among
   * the closed groups.
   */
  chave: string
  posto: string
  clienteId: string | null
  linhas: LinhaDaCentral[]
  carregarCentavos: number
  descontoCentavos: number
  noPedido: number
}

/**
 * Reading the first line is enough for the name and the client, since the lines of a group share
 * the post. Number(!chave) is 1 for the group without a post and 0 for the others, which puts it
 * last whatever its name.
 */
export const agruparPorPosto = (todas: readonly LinhaDaCentral[]): GrupoDoPosto[] =>
  [...agruparPor(todas, ({ posto }) => posto?.id ?? '')]
    .map(([chave, linhas]) => ({
      chave,
      linhas,
      posto: linhas[0]?.posto?.nome ?? seNaoTemPosto('Sem posto na escala'),
      clienteId: linhas[0]?.posto?.clienteId ?? null,
      ...totaisNoPedido(linhas),
    }))
    .sort((a, b) => Number(!a.chave) - Number(!b.chave) || compararTexto(a.posto, b.posto))

/**
 * The value to load is ordered by its full amount, including what has no card, and so can differ
 * from the net figure in the group totals.
 */
export const ORDENS = {
  nome: linha => linha.func.nome,
  valorDia: linha => linha.valorDiaCentavos,
  dias: linha => linha.dias,
  carregar: linha => linha.carregarCentavos,
  desconto: linha => linha.descontoCentavos,
} satisfies Record<string, (linha: LinhaDaCentral) => string | number>

export type ChaveDaOrdem = keyof typeof ORDENS

export const LINHAS_POR_VEZ = 100

/** O grupo fechado sempre aparece, e não gasta o limite. */
export function paginarGrupos<G extends { chave: string; linhas: readonly unknown[] }>(
  grupos: readonly G[],
  fechados: ReadonlySet<string>,
  limite: number,
) {
  // With a limit of 100 and open groups of 60, 70 and 20 lines, the first shows 60, the second 40,
  // and the third disappears; escondidas ends at 30 + 20 = 50.
  let [resta, escondidas] = [limite, 0]
  const visiveis = grupos.flatMap(grupo => {
    // The lines of a closed group are not added to escondidas, which counts just what the limit
    // holds back.
    if (fechados.has(grupo.chave)) return { grupo, aVista: [] as G['linhas'][number][] }
    const aVista: G['linhas'][number][] = grupo.linhas.slice(0, resta)
    // aVista has at most resta lines, so a limit that starts at zero or more does not go negative.
    // A negative end would make slice cut from the tail and show lines again.
    resta -= aVista.length
    escondidas += grupo.linhas.length - aVista.length
    return aVista.length ? { grupo, aVista } : []
  })
  return { visiveis, escondidas }
}
