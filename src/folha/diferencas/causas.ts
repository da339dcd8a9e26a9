import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ultimoDiaDoMes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import type { ContextoDaFolha } from '../calculo/contexto'
import { comSalario, type PessoaDaPrevia, remuneracaoNoDia } from '../calculo/pessoaDaPrevia'
import { adiantamentoPedido } from '../calculo/resultado'
import type { ResultadoDaFolha } from '../calculo/tipos'
import { recebidoPelaLinha } from '../fechamento/partesDoPagamento'
import type { LinhaDaFolhaFechada } from '../folhaFechada'
import type { NaturezaDoLancamento } from '../lancamentos/naturezas'
import { adiantamentoAMais } from './adiantamentoAMais'
import type { LinhaComAdicionais } from './aumentoPosterior'
import { decimoDevido } from './decimoDevido'
import { descontoEncerrado, planosAMais } from './descontoEncerrado'
import { abonoDevido, dobraDevida } from './devidoDasFerias'
import { ehDiferenca, type JaLancado, MENOS_DO_QUE_ISTO_NAO_SE_ACERTA } from './diferencasDaPessoa'
import type { CausaApurada } from './tipos'

interface MesDaPessoa {
  contexto: ContextoDaFolha
  ficha: Funcionario
  linha: LinhaDaFolhaFechada
  /** A conta de hoje; nula, se a pessoa saiu dela ou ainda não se refez. */
  agora: PessoaDaPrevia | null
  /** O que por este mês já se lançou ou pagou, e vale. */
  lancados: readonly JaLancado[]
}

export interface Causa {
  natureza: NaturezaDoLancamento
  centavos: (mes: MesDaPessoa) => number
  porque: (mes: string, linha: LinhaDaFolhaFechada) => string
  /** O que a folha deixou de descontar, se a conta der negativa: sem isto, abate do resto que se deve pela mesma natureza. */
  porDescontar?: (linha: LinhaDaFolhaFechada) => CausaApurada['porDescontar']
}

/** Pelo que se deve, e não pelo que hoje caberia no líquido: esse resto a folha seguinte o cobraria. */
const valesAMais = ({ descontoVT, descontoVR }: ResultadoDaFolha, { vt, vr, va }: PessoaDaPrevia['beneficios']) =>
  Math.max(0, descontoVT - vt.descontoCentavos) + Math.max(0, descontoVR - vr.descontoCentavos - va.descontoCentavos)

function porqueDoDescontoEncerrado(mes: string, { r }: LinhaDaFolhaFechada): string {
  const acabou = `desconto de todo mês que em ${mes} já tinha acabado ou baixado, registrado depois do fechamento`
  return r.descontosQueNaoCouberam?.length
    ? `${acabou}; o que dele não coube no líquido volta também, porque a folha seguinte o cobra`
    : acabou
}

/** Fechou de novo com menos dias do que já se tinham pago, e corrigiu-se outra vez a ficha: afinal eram dela. */
export const recebeuDiasQueAfinalSaoDela = (
  { r }: Pick<LinhaDaFolhaFechada, 'r'>,
  agora: Pick<PessoaDaPrevia, 'r'> | null,
): agora is Pick<PessoaDaPrevia, 'r'> =>
  !!agora && agora.r.avosDeVinculo > r.avosDeVinculo && recebidoPelaLinha(r.liquido, r) > r.liquido

/** De quem saiu antes de o mês acabar, é o termo que diz o que recebeu a mais. */
function recebidoAMais({ contexto: { competencia }, ficha, linha, agora }: MesDaPessoa): number {
  const saida = dataDaSaida(ficha)
  if (saida && saida < ultimoDiaDoMes(competencia)) return 0
  const { r } = linha
  const devido = recebeuDiasQueAfinalSaoDela(linha, agora) ? agora.r.liquido : r.liquido
  return Math.max(0, recebidoPelaLinha(r.liquido, r) - devido)
}

const lancadoPor = ({ lancados }: MesDaPessoa, natureza: NaturezaDoLancamento): number =>
  somaDe(lancados, acerto => (acerto.natureza === natureza && ehDiferenca(acerto) ? acerto.valorCentavos : 0))

/** O que do recebido a mais ainda falta descontar; negativo, o que se descontou e, fechada outra vez a folha, afinal se devia. */
function porDescontarDoRecebidoAMais(mes: MesDaPessoa): number {
  const descontado = lancadoPor(mes, 'recebidoAMaisAnterior') - lancadoPor(mes, 'estornoRecebidoAMaisAnterior')
  const falta = recebidoAMais(mes) - descontado
  return Math.abs(falta) < MENOS_DO_QUE_ISTO_NAO_SE_ACERTA ? 0 : falta
}

type FeriasDoMes = Pick<MesDaPessoa, 'contexto' | 'ficha'> & { linha: LinhaComAdicionais }

const devidoNoMes = (devido: typeof abonoDevido, { contexto, ficha, linha }: FeriasDoMes): number =>
  devido(ficha, linha, contexto.competencia, contexto.ponto.ferias.get(ficha.id), (dia, salarioCentavos) =>
    remuneracaoNoDia(contexto, comSalario(ficha, salarioCentavos), dia),
  )

/** Pelos dias vendidos e pela dobra, que nem a conta do mês nem o termo de quem sai nele levam. */
export const devidoPelosOutrosDiasDasFerias = (mes: FeriasDoMes): number =>
  devidoNoMes(abonoDevido, mes) + devidoNoMes(dobraDevida, mes)

/** Pelos dias que não são salário: a conta do mês, refeita, só diz dos outros. */
const pelasFerias = (devido: typeof abonoDevido, quais: string): Pick<Causa, 'centavos' | 'porque'> => ({
  centavos: mes => devidoNoMes(devido, mes),
  porque: mes => `aumento ou horas registrados depois de pagas as férias de ${mes}: ${quais}, com o terço`,
})

/** O que se deve por um mês pago, e a conta dele, refeita, não diz. Por cada natureza propõe-se a soma, com os porquês juntos. */
export const CAUSAS = {
  abono: { natureza: 'abonoAnterior', ...pelasFerias(abonoDevido, 'os dias vendidos') },
  dobra: { natureza: 'dobraAnterior', ...pelasFerias(dobraDevida, 'a dobra') },
  decimo: {
    natureza: 'decimoAnterior',
    centavos: ({ contexto, ficha, linha }) =>
      decimoDevido(ficha, linha, contexto.competencia, contexto.decimosPagos.get(ficha.id)),
    porque: mes => `aumento registrado depois de fechado o 13º de ${mes.slice(-4)}`,
  },
  descontoEncerrado: {
    natureza: 'estornoDescontoAnterior',
    centavos: ({ contexto, ficha, linha }) => descontoEncerrado(ficha, linha, contexto.competencia),
    porque: porqueDoDescontoEncerrado,
  },
  vales: {
    natureza: 'estornoDescontoAnterior',
    centavos: ({ linha, agora }) => (agora ? valesAMais(linha.r, agora.beneficios) : 0),
    porque: mes => `o vale-transporte ou a refeição de ${mes} se descontou a mais do que o devido`,
  },
  planos: {
    natureza: 'estornoDescontoAnterior',
    centavos: ({ contexto, ficha, linha, agora }) => (agora ? planosAMais(contexto, ficha, linha.r, agora.r) : 0),
    porque: mes =>
      `em ${mes} o plano, ou outro benefício do perfil, já tinha acabado para a pessoa, e só depois do fechamento se disse`,
  },
  adiantamento: {
    natureza: 'estornoDescontoAnterior',
    centavos: ({ contexto, ficha, linha }) => adiantamentoAMais(contexto, ficha, linha.r),
    porque: mes => `o adiantamento de ${mes} que se pagou é menor do que a folha descontou`,
    porDescontar: ({ r }) => ({
      rotulo: 'Adiantamento pago que a folha não descontou — combine com a pessoa e lance o desconto',
      descontado: adiantamentoPedido(r),
    }),
  },
  recebidoAMais: {
    natureza: 'recebidoAMaisAnterior',
    centavos: mes => lancadoPor(mes, 'recebidoAMaisAnterior') + Math.max(0, porDescontarDoRecebidoAMais(mes)),
    porque: mes => `a folha de ${mes} fechou de novo por menos do que já se tinha pago`,
  },
  descontadoSemSeDever: {
    natureza: 'estornoRecebidoAMaisAnterior',
    centavos: mes => lancadoPor(mes, 'estornoRecebidoAMaisAnterior') + Math.max(0, -porDescontarDoRecebidoAMais(mes)),
    porque: mes => `descontou-se como recebido a mais em ${mes} o que, fechada outra vez, a folha afinal devia`,
  },
} satisfies Record<string, Causa>

const LISTA: readonly Causa[] = Object.values(CAUSAS)

export const deveAlgumaCausa = (mes: MesDaPessoa): boolean => LISTA.some(({ centavos }) => centavos(mes) !== 0)

export const apurarCausas = (mes: MesDaPessoa): CausaApurada[] =>
  LISTA.map(({ natureza, centavos, porque, porDescontar }) => ({
    natureza,
    centavos: centavos(mes),
    porque: porque(mesBr(mes.contexto.competencia), mes.linha),
    porDescontar: porDescontar?.(mes.linha),
  }))
