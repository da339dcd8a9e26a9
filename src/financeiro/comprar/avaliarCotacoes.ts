/*
 * Ranks the quotations of a purchase by what they cost once the payment term is taken into
 * account, and recommends one. Each quotation is first measured against the lowest table price and
 * its supplier's irregular documents, then the list is sorted, and both the cheapest and the
 * recommended are picked from that sorted list. The two can differ, in which case a sentence
 * explains why. All amounts are in centavos.
 */
import { pluralizar } from '@/data/texto/basico'
import type { SituacaoDasCertidoes } from '../fornecedores/certidoes'
import type { CotacaoDaCompra } from './tipos'

interface Opcoes {
  minimoDeCotacoes?: number
  custoDoDinheiroAoMesPct?: number
  permitirIrregular?: boolean
}

export interface CotacaoAvaliada extends CotacaoDaCompra {
  /** O valor menos o que rende pagar a prazo. */
  custoEfetivoCentavos: number
  irregular: boolean
  motivosDeBloqueio: string[]
  /** Quanto custa a mais que a mais barata. */
  diferencaPct: number
}

export interface AvaliacaoDasCotacoes {
  /** Do menor custo efetivo ao maior. */
  cotacoes: CotacaoAvaliada[]
  maisBarata?: CotacaoAvaliada
  /**
   * Missing when every supplier is irregular and no exception was allowed.
   */
  recomendada?: CotacaoAvaliada
  porQueNaoAMaisBarata?: string
  economiaCentavos: number
  avisos: string[]
}

/**
 * Ceiling for the term discount: 1000 days at 5% a month would give about 167%, and so a negative
 * cost.
 */
const MAIOR_DESCONTO = 0.5

/**
 * Expects two different quotations. The first reason exists whenever irregular is true, because
 * both are derived from the same pending count.
 */
function explicarAEscolha(recomendada: CotacaoAvaliada, maisBarata: CotacaoAvaliada): string {
  if (maisBarata.irregular)
    return `A mais barata (${maisBarata.fornecedorNome}) está com ${maisBarata.motivosDeBloqueio[0]} — contratar irregular faz a responsabilidade subir pela cadeia (Súmula 331 do TST).`
  const { fornecedorNome, diferencaPct, prazoPagamentoDias } = recomendada
  return `${fornecedorNome} custa ${diferencaPct}% a mais na tabela, mas paga em ${prazoPagamentoDias} dias — pelo custo do dinheiro informado, sai melhor.`
}

export function avaliarCotacoes(
  registradas: readonly CotacaoDaCompra[],
  situacoes: readonly Pick<SituacaoDasCertidoes, 'fornecedorId' | 'documentosIrregulares'>[],
  { minimoDeCotacoes = 3, custoDoDinheiroAoMesPct = 0, permitirIrregular }: Opcoes = {},
): AvaliacaoDasCotacoes {
  // Leaves early because Math.min and Math.max of an empty list give infinities.
  if (!registradas.length) return { cotacoes: [], economiaCentavos: 0, avisos: ['Nenhuma cotação registrada.'] }
  const valores = registradas.map(({ valorTotalCentavos }) => valorTotalCentavos)
  const menor = Math.min(...valores)
  const maior = Math.max(...valores)

  function avaliar(cotacao: CotacaoDaCompra): CotacaoAvaliada {
    const { valorTotalCentavos: valor, prazoPagamentoDias = 0, fornecedorId } = cotacao
    // A 30-day term at 4% a month discounts 4%, so 1.030,00 costs 988,80 in effect and beats
    // 1.000,00 paid at once. A negative rate counts as zero.
    const desconto = Math.min(MAIOR_DESCONTO, (Math.max(0, custoDoDinheiroAoMesPct) / 100) * (prazoPagamentoDias / 30))
    // A supplier with no entry in situacoes yields undefined and is treated as regular;
    // semCadastro below warns about quotations that have no supplier id.
    const pendentes = situacoes.find(situacao => situacao.fornecedorId === fornecedorId)?.documentosIrregulares.length
    return {
      ...cotacao,
      custoEfetivoCentavos: Math.round(valor * (1 - desconto)),
      irregular: !!pendentes,
      motivosDeBloqueio: pendentes
        ? [pluralizar(pendentes, 'certidão vencida ou não enviada', 'certidões vencidas ou não enviadas')]
        : [],
      diferencaPct: menor ? Math.round(((valor - menor) / menor) * 1000) / 10 : 0,
    }
  }

  const cotacoes = registradas.map(avaliar).sort((a, b) => a.custoEfetivoCentavos - b.custoEfetivoCentavos)
  // Compares the table price, not the effective cost. On a tie the sort puts the lower effective
  // cost first, so that one is found. The assertion holds because menor came from this same list.
  const maisBarata = cotacoes.find(({ valorTotalCentavos }) => valorTotalCentavos === menor)!
  // The list is already in order, so the first one allowed has the lowest effective cost.
  const recomendada = cotacoes.find(({ irregular }) => permitirIrregular || !irregular)
  const semCadastro = cotacoes.filter(({ fornecedorId }) => !fornecedorId).length
  const avisos = [
    cotacoes.length < minimoDeCotacoes &&
      `Só ${cotacoes.length} cotação(ões) — a praxe (e a exigência de muitos contratos) é ${minimoDeCotacoes}.`,
    semCadastro > 0 &&
      `${semCadastro} cotação(ões) sem fornecedor do cadastro — as certidões dessas não são conferidas.`,
    !recomendada &&
      'Todas as cotações são de fornecedores irregulares. Regularize a certidão ou registre a exceção antes de aprovar.',
  ]
  // The saving is measured on table prices against the dearest quotation: with 1.000,00 and
  // 1.030,00, recommending the first saves 30,00 and recommending the second saves 0.
  return {
    cotacoes,
    maisBarata,
    recomendada,
    avisos: avisos.filter(aviso => aviso !== false),
    ...(recomendada &&
      recomendada !== maisBarata && { porQueNaoAMaisBarata: explicarAEscolha(recomendada, maisBarata) }),
    economiaCentavos: recomendada ? maior - recomendada.valorTotalCentavos : 0,
  }
}
