/*
 * Decides whether INSS is withheld from an invoice and, if so, computes the amount. foraDaConta
 * first settles the cases that need no calculation, from the customer, the service and the
 * issuer's regime. The rest go through inssPelaLei: rate, reduced base, truncated amount, then the
 * minimum below which it is waived. A step that cannot give a number returns its own answer at
 * once, so the caller receives a refusal, a pending question or an amount.
 */
import { respostaNao } from '@/data/base/consulta'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { aplicarAliquota } from '@/data/texto/numeros'
import { baseDoInss } from '../baseDoInss'
import { comDeducoesFixas } from '../deducoes'
import type { FatosDaNota } from './fatosDaNota'
import {
  comoNumero,
  contaNaoFechou,
  decideOContador,
  faltaNoCadastro,
  leiDoFato,
  type RespostaDaLei,
  SEM_REGIME,
  SEM_SERVICO,
  semBrutoOuTomador,
} from './respostas'

/**
 * Null means that nothing here settles the case and the calculation goes on. The two refusals that
 * do not depend on the issuer come before the check for a missing regime, so an individual
 * customer gets a plain no even when the company's record is incomplete.
 */
function foraDaConta({ tomador, servico, prestador }: FatosDaNota): RespostaDaLei | null {
  const { regime, anexoSimples, optanteCprb } = prestador
  if (tomador.tipo === 'pessoa_fisica') return respostaNao('pessoa física não retém o INSS (Lei 8.212, art. 31)')
  if (servico.familiaInss === 'monitoramento')
    return respostaNao('monitoramento eletrônico não sofre a retenção de INSS (IN 2.110, art. 111, parágrafo único)')
  if (!regime) return SEM_REGIME
  if (regime === 'mei') return respostaNao('o MEI não sofre a retenção de INSS (LC 123/2006, art. 18-A)')
  if (regime === 'simples' && !anexoSimples)
    return faltaNoCadastro('o anexo do Simples da empresa que emite não está na ficha')
  if (regime === 'simples' && anexoSimples !== 'IV')
    return respostaNao('empresa do Simples fora do anexo IV não sofre a retenção de INSS (LC 123/2006, art. 18, §5º-C)')
  if (optanteCprb)
    return decideOContador(
      'na desoneração da folha (CPRB) a retenção usa outra alíquota (Lei 12.546/2011, art. 7º, §6º) — confirme com o contador',
    )
  if (servico.cessaoOuEmpreitada) return null
  return servico.subitemLc116
    ? decideOContador(`o item ${servico.subitemLc116} é cessão de mão de obra ou empreitada? — confirme com o contador`)
    : SEM_SERVICO
}

/** Vale a lei do dia da emissão: para uma previsão, quem chama passa o dia de hoje. */
export function inssPelaLei(fatos: FatosDaNota, fonte?: BaseParaCalculo): RespostaDaLei {
  const fora = semBrutoOuTomador(fatos) ?? foraDaConta(fatos)
  if (fora) return fora
  const lei = leiDoFato('retencao.inss.aliquota', fatos, fonte)
  const aliquota = comoNumero('alíquota do INSS', lei.resposta)
  if (aliquota.tipo !== 'valor') return aliquota

  const { baseInss, brutoCentavos, servico } = fatos
  // Without deduction data the rule stays empty; otherwise the service's family goes in with it.
  const regra = baseInss ? comDeducoesFixas({ ...baseInss, familia: servico.familiaInss }, baseInss) : {}
  const { base, explicacao, ...deduzido } = baseDoInss(brutoCentavos, regra)
  // The fraction of a cent is dropped: 11% of 10,571 cents is 1,162.81 and gives 1,162.
  const valorCentavos = aplicarAliquota(base, aliquota.valor, 'trunca')
  if (valorCentavos === null) return contaNaoFechou('do INSS')
  const minimo = lei.numero('retencao.inss.dispensa_valor_minimo', 'dispensa do INSS')
  if (minimo.tipo !== 'valor') return minimo
  // Strictly below: an amount equal to the minimum is still withheld.
  if (valorCentavos < minimo.valor)
    return respostaNao(
      `INSS de ${formatarCentavos(valorCentavos)} abaixo de ${formatarCentavos(minimo.valor)} — dispensado (IN 2.110, art. 115, I)`,
      minimo.memoria,
    )
  const apurado = { id: 'inss', baseCentavos: base, valorCentavos, arredondamento: 'trunca', ...deduzido } as const
  return lei.retem(aliquota, apurado, [{ texto: explicacao }])
}
