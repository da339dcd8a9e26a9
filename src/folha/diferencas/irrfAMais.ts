import type { Funcionario } from '@/cadastro/tipos'
import { type Mes, proximaCompetencia } from '@/data/calendario/dias'
import type { ContextoDaFolha } from '../calculo/contexto'
import { mesDoPagamento } from '../calculo/descontos'
import { diaDeReferencia } from '../calculo/periodoDeApuracao'
import { pagosComEstaFolha } from '../calculo/pessoaDaPrevia'
import { rendimentosTributaveis } from '../calculo/resultado'
import type { ResultadoDaFolha } from '../calculo/tipos'
import { fichaNaData } from '../contrato/vigenciaContratual'
import { folhaFechadaVigente } from '../folhaFechada'
import { deducoesDaFicha } from '../tabelas/deducoesDaFicha'
import { irrfDoPagamento, type OutroPagamentoNoMes } from '../tabelas/irrf'

/** Sem o dia do pagamento, que se pode informar depois. */
const qual = ({ origem }: OutroPagamentoNoMes) => origem.split(' paga em ')[0]!
const ehFolha = (pagamento: OutroPagamentoNoMes) => qual(pagamento).startsWith('folha')
/** O acerto desfeito e refeito no mesmo dia, com outros valores, é outro. */
const ehOMesmo = (um: OutroPagamentoNoMes, outro: OutroPagamentoNoMes) =>
  qual(um) === qual(outro) &&
  (ehFolha(um) ||
    (um.rendimentosCentavos === outro.rendimentosCentavos &&
      um.inssCentavos === outro.inssCentavos &&
      um.irrfCentavos === outro.irrfCentavos))

/** A folha seguinte, paga no mesmo mês, já retém a menos o que esta reteve a mais. */
function aSeguinteAindaAbate(contexto: ContextoDaFolha, func: Funcionario, competenciaIrrf: Mes): boolean {
  const { competencia, config, fechadas } = contexto
  const empresaId = contexto.empresaDe(func)
  const seguinte = proximaCompetencia(competencia)
  return (
    mesDoPagamento(config, empresaId, seguinte) === competenciaIrrf &&
    !folhaFechadaVigente(fechadas, seguinte, empresaId)
  )
}

/**
 * O que a folha reteve por um acerto ou uma complementar do mesmo mês, que ela somou e que depois se desfez; ou o que eles
 * retiveram por uma folha que fechou de novo com menos. Se outro pagamento desse mês já o abateu, não sobra nada a devolver.
 */
export function irrfAMais(contexto: ContextoDaFolha, func: Funcionario, r: ResultadoDaFolha): number {
  const { outrosPagamentos: somados = [], competenciaIrrf, inss, irrf } = r
  if (irrf ? somados.every(ehFolha) : !somados.length) return 0
  const doEmpregador = pagosComEstaFolha(contexto, func, competenciaIrrf)
  const deAgora = pagosComEstaFolha(contexto, func, competenciaIrrf, () => true).flatMap(pagamento => {
    const somado = somados.find(outro => ehOMesmo(pagamento, outro))
    // A pensão é a que se contou então, ainda que a ficha mude.
    if (somado) return { ...pagamento, pensaoCentavos: somado.pensaoCentavos }
    // O que se somou de outro empregador, quando assim se fazia, não se desfez.
    return doEmpregador.some(outro => ehOMesmo(pagamento, outro)) ? pagamento : []
  })
  const desfeitos = somados.filter(pagamento => !deAgora.some(outro => ehOMesmo(pagamento, outro)))
  // Uma folha reaberta volta a fechar: até lá não se sabe o imposto do mês.
  if ((irrf && !desfeitos.length) || desfeitos.some(ehFolha) || aSeguinteAindaAbate(contexto, func, competenciaIrrf))
    return 0
  const rendimento = {
    competencia: competenciaIrrf,
    brutoCentavos: rendimentosTributaveis(r),
    inssCentavos: inss,
    ...deducoesDaFicha(fichaNaData(func, diaDeReferencia(contexto.competencia))),
  }
  const imposto = (outros: readonly OutroPagamentoNoMes[]) => irrfDoPagamento(rendimento, outros, contexto.baseLegal)
  const agora = imposto(deAgora)
  if (irrf) return Math.max(0, Math.min(irrf, imposto(somados).centavos) - agora.centavos)
  const dosSomados = deAgora.filter(pagamento => somados.some(outro => ehOMesmo(pagamento, outro)))
  return Math.min(imposto(dosSomados).retidoAMaisCentavos, agora.retidoAMaisCentavos)
}
