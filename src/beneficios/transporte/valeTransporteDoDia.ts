/*
 * Prices one day of a person's commute in centavos and says where the amount came from. The legs
 * of the route are matched with the person's integrations and become charges, whose sum is the
 * answer; when that sum is zero, the value of the benefit profile is used instead. Values that are
 * not numbers turn into warnings returned beside the result.
 */
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Funcionario, TrechoDeVt } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Mes } from '@/data/calendario/dias'
import { inteiroPositivo } from '@/data/texto/numeros'
import { perfilEfetivoDaPessoa } from '../perfis/perfis'
import type { IntegracaoVt, TarifaVt } from '../tipos'
import { diaDaCompetencia } from './cartoes'
import { type CobrancaDaRota, cobrancasDaRota, somaDasCobrancas } from './cobrancas'
import { integracoesDaPessoa, nomeDaIntegracao } from './integracoes'
import { ehIlegivel, ehNumero } from './regraDeDesconto'
import { type OrigemDoVt, registrosDe } from './valeTransporte'

const TRECHO_ILEGIVEL =
  'Um trecho da rota está ilegível e ficou fora da conta — confira na ficha da pessoa, em Benefícios.'
const VT_DO_PERFIL_ILEGIVEL =
  'O VT do perfil de benefício não é um número e ficou fora da conta — confira em Parâmetros DP.'

/**
 * Reads the raw list, so a damaged entry still shows: a null leg already fails on viagensDia,
 * before its fare is looked at. A leg with a tarifaId passes without a price of its own.
 */
function temTrechoIlegivel(trechos: unknown): boolean {
  return (
    Array.isArray(trechos) &&
    trechos.some(trecho => !ehNumero(trecho?.viagensDia) || !(trecho.tarifaId || ehNumero(trecho.tarifaCentavos)))
  )
}

/**
 * A bad fare is named only if some leg of this route points to it, so a broken row elsewhere in
 * the table raises no warning for this person.
 */
function precosIlegiveis(
  trechos: readonly TrechoDeVt[],
  tabela: readonly TarifaVt[] | undefined,
  integracoes: readonly IntegracaoVt[],
): string[] {
  const naRota = (id: string) => trechos.some(({ tarifaId }) => tarifaId === id)
  const tarifas = registrosDe(tabela).filter(({ id, valorCentavos }) => ehIlegivel(valorCentavos) && naRota(id))
  return [
    ...tarifas.map(({ nome, id }) => `da tarifa "${nome || id}"`),
    ...integracoes.flatMap(regra =>
      ehIlegivel(regra.tetoCentavos) ? `da integração "${nomeDaIntegracao(regra)}"` : [],
    ),
  ].map(qual => `O valor ${qual} não é um número e ficou fora da conta — confira em Parâmetros DP.`)
}

/** A pessoa pagaria do bolso o trecho de que não se sabe o preço. */
const trechosSemTarifa = (cobrancas: readonly CobrancaDaRota[]): string[] =>
  cobrancas.flatMap(({ valorCentavos, descricao }) =>
    valorCentavos
      ? []
      : `O trecho "${descricao}" está sem tarifa, e o vale não o paga — preencha o valor em Parâmetros DP, ou na ficha da pessoa, em Benefícios.`,
  )

/** Quanto custa um dia de condução: pela rota da pessoa; sem ela, pelo perfil de benefício. */
export function valeTransporteDoDia(
  ficha: Funcionario,
  config: ParametrosDoDp,
  competencia: Mes,
  baseLegal: BaseParaCalculo,
) {
  const trechos = registrosDe(ficha.valeTransporte?.trechos)
  // Without legs this stays null, which also skips the price warnings further down.
  const integracoes = trechos.length
    ? integracoesDaPessoa(config.integracoesVT ?? [], ficha, diaDaCompetencia(competencia), baseLegal)
    : null
  const { cobrancas } = cobrancasDaRota(trechos, config.tarifasVT, integracoes)
  const daRota = somaDasCobrancas(cobrancas)
  const perfil = daRota ? null : perfilEfetivoDaPessoa(config, ficha, competencia)
  // The || makes a route worth 0 count as no route: the profile is looked up only in that case,
  // and origem follows the same test.
  const centavos = daRota || inteiroPositivo(perfil?.vtValorDiaCentavos)
  const semRota = centavos ? 'perfil' : 'nenhum'
  const origem: OrigemDoVt = daRota ? 'rota' : semRota
  // Legs without a fare are listed only when the route pays something. With a route worth 0 the
  // amount is the profile's, or nothing, and the message about an unpaid leg would not explain it.
  return {
    centavos,
    temComposicao: daRota > 0,
    origem,
    integracoesNegadas: integracoes?.negadas ?? [],
    avisosIntegracao: [
      ...(integracoes?.avisos ?? []),
      ...(integracoes ? precosIlegiveis(trechos, config.tarifasVT, integracoes.regras) : []),
      ...(ehIlegivel(perfil?.vtValorDiaCentavos) ? [VT_DO_PERFIL_ILEGIVEL] : []),
      ...(temTrechoIlegivel(ficha.valeTransporte?.trechos) ? [TRECHO_ILEGIVEL] : []),
      ...(daRota ? trechosSemTarifa(cobrancas) : []),
    ],
  }
}
