import { fichaNaData } from '@/cadastro/contrato/vigenciaContratual'
import type { Funcionario } from '@/cadastro/tipos'
import { type Mes, proximaCompetencia, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import type { ContextoDaFolha } from '../calculo/contexto'
import { mesDoPagamento } from '../calculo/descontos'
import { origemDaComplementar } from '../calculo/outrosPagamentos'
import { pagosComEstaFolha } from '../calculo/pessoaDaPrevia'
import { pensaoDescontada, rendimentosTributaveis } from '../calculo/resultado'
import type { ResultadoDaFolha } from '../calculo/tipos'
import { folhaFechadaVigente } from '../folhaFechada'
import { deducoesDaFicha, type FichaDoIrrf } from '../tabelas/deducoesDaFicha'
import {
  type DeducoesDaPessoa,
  type ImpostoDoPagamento,
  irrfDoPagamento,
  type OutroPagamentoNoMes,
} from '../tabelas/irrf'
import { MENOS_DO_QUE_ISTO_NAO_SE_ACERTA } from './diferencasDaPessoa'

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

/** O que se tributou na folha, com o que a ficha hoje diz desse mês. */
const rendimentoDaFolha = ({ competencia }: ContextoDaFolha, func: Funcionario, r: ResultadoDaFolha) => ({
  competencia: r.competenciaIrrf,
  brutoCentavos: rendimentosTributaveis(r),
  inssCentavos: r.inss,
  ...deducoesDaFicha(fichaNaData(func, diaDeReferencia(competencia))),
})

const CAMPO_DE: Record<keyof DeducoesDaPessoa, keyof FichaDoIrrf> = {
  dependentes: 'dependentesIrrf',
  pensaoCentavos: 'pensaoAlimenticiaCentavos',
}
const DEDUCOES = Object.keys(CAMPO_DE) as (keyof DeducoesDaPessoa)[]

/** Uma correção não diz desde quando vale: só o que já se disse com data explica o que a folha deduziu. */
function mudouSemData(contexto: ContextoDaFolha, func: Funcionario, r: ResultadoDaFolha): boolean {
  const deHoje = rendimentoDaFolha(contexto, func, r)
  return DEDUCOES.some(
    qual => deHoje[qual] !== r.deducoesDoIrrf[qual] && !func.anteriores?.some(({ campo }) => campo === CAMPO_DE[qual]),
  )
}

/** As da pessoa que se pagam no mês, também as canceladas: outra pode ter retido imposto por elas. */
const complementaresDaPessoa = ({ complementares }: ContextoDaFolha, { id }: Funcionario, mes: Mes) =>
  complementares.filter(
    ({ pagamentoEm, linhas }) =>
      pagamentoEm.startsWith(mes) && linhas.some(({ funcionarioId }) => funcionarioId === id),
  )

/** Os do mesmo mês, como estão agora. */
function pagosDeAgora(contexto: ContextoDaFolha, func: Funcionario, r: ResultadoDaFolha): OutroPagamentoNoMes[] {
  const { outrosPagamentos: somados = [], competenciaIrrf } = r
  const doEmpregador = pagosComEstaFolha(contexto, func, competenciaIrrf)
  return pagosComEstaFolha(contexto, func, competenciaIrrf, () => true).flatMap(pagamento => {
    const somado = somados.find(outro => ehOMesmo(pagamento, outro))
    // A pensão é a que se contou então, ainda que a ficha mude.
    if (somado) return { ...pagamento, pensaoCentavos: somado.pensaoCentavos }
    // O que se somou de outro empregador, quando assim se fazia, não se desfez.
    return doEmpregador.some(outro => ehOMesmo(pagamento, outro)) ? pagamento : []
  })
}

/** O que falta reter, ou o que sobra. Pagas duas folhas no mesmo mês, as duas devolveriam o que os outros retiveram a mais. */
const doQueSePagou = ({ centavos, retidoAMaisCentavos }: ImpostoDoPagamento, outros: readonly OutroPagamentoNoMes[]) =>
  outros.some(ehFolha) ? centavos : centavos - retidoAMaisCentavos

/** A pensão só abate o imposto do mês em que se paga: a que a folha não descontou não o muda. */
function comAPensaoPaga(contexto: ContextoDaFolha, func: Funcionario, r: ResultadoDaFolha) {
  const rendimento = rendimentoDaFolha(contexto, func, r)
  return { ...rendimento, pensaoCentavos: Math.min(rendimento.pensaoCentavos, pensaoDescontada(r)) }
}

/** Se os dependentes ou a pensão que se registraram depois mudam o imposto que a folha reteve. */
function mudouPelaFicha(contexto: ContextoDaFolha, func: Funcionario, r: ResultadoDaFolha): boolean {
  const imposto = (rendimento: ReturnType<typeof rendimentoDaFolha>) =>
    irrfDoPagamento(rendimento, r.outrosPagamentos ?? [], contexto.baseLegal)
  const deHoje = rendimentoDaFolha(contexto, func, r)
  const antes = imposto({ ...deHoje, ...r.deducoesDoIrrf })
  return [deHoje, comAPensaoPaga(contexto, func, r)].every(rendimento => {
    const { baseCentavos, centavos } = imposto(rendimento)
    // O que não coube no líquido também se reteve a menos, e segue como desconto no mês seguinte.
    const naoCoube = centavos > r.irrf && r.descontoAdiado > 0
    return baseCentavos !== antes.baseCentavos && !naoCoube
  })
}

/** O que a folha deve reter pelos dependentes e a pensão que a ficha hoje diz do mês; nulo, se é o que reteve. */
export function irrfPelaFicha(contexto: ContextoDaFolha, func: Funcionario, r: ResultadoDaFolha) {
  if (!mudouPelaFicha(contexto, func, r) || aSeguinteAindaAbate(contexto, func, r.competenciaIrrf)) return null
  const deAgora = pagosDeAgora(contexto, func, r)
  const imposto = irrfDoPagamento(comAPensaoPaga(contexto, func, r), deAgora, contexto.baseLegal)
  const centavos = doQueSePagou(imposto, deAgora)
  return centavos === r.irrf ? null : { centavos, semData: mudouSemData(contexto, func, r) }
}

/** O que a folha reteria, com as deduções de então e tudo o que até hoje se pagou no mesmo mês. */
export function irrfComOsDeAgora(contexto: ContextoDaFolha, func: Funcionario, r: ResultadoDaFolha): number {
  const deAgora = pagosDeAgora(contexto, func, r)
  const rendimento = { ...rendimentoDaFolha(contexto, func, r), ...r.deducoesDoIrrf }
  return doQueSePagou(irrfDoPagamento(rendimento, deAgora, contexto.baseLegal), deAgora)
}

/**
 * Uma complementar paga depois da folha retém o que falta ao mês com a ficha de então, que pode ter mudado outra vez. Ela conta
 * os dependentes do dia em que se paga, e a folha, os do mês dela: com uns ou com outros, pode estar certo.
 */
function irrfDepoisDaComplementar(contexto: ContextoDaFolha, func: Funcionario, r: ResultadoDaFolha): number {
  if (r.descontoAdiado) return 0
  const deAgora = pagosDeAgora(contexto, func, r)
  const rendimento = rendimentoDaFolha(contexto, func, r)
  const { dependentes } = deducoesDaFicha(fichaNaData(func, ultimoDiaDoMes(r.competenciaIrrf)))
  const [aMais = 0] = [rendimento, { ...rendimento, dependentes }]
    .map(deste => r.irrf - doQueSePagou(irrfDoPagamento(deste, deAgora, contexto.baseLegal), deAgora))
    .sort((a, b) => Math.abs(a) - Math.abs(b))
  return Math.abs(aMais) < MENOS_DO_QUE_ISTO_NAO_SE_ACERTA ? 0 : aMais
}

/**
 * O que a folha reteve por um acerto ou uma complementar do mesmo mês, que ela somou e que depois se desfez; ou o que eles
 * retiveram por uma folha que fechou de novo com menos. Se outro pagamento desse mês já o abateu, não sobra nada a devolver.
 * Negativo, é o que ela deixou de reter, porque o que se desfez o retinha.
 */
export function irrfAMais(contexto: ContextoDaFolha, func: Funcionario, r: ResultadoDaFolha): number {
  const { outrosPagamentos: somados = [], competenciaIrrf, irrf } = r
  const doMes = complementaresDaPessoa(contexto, func, competenciaIrrf)
  const cancelou = doMes.some(({ canceladaEm }) => canceladaEm)
  const depois = doMes.some(
    complementar => !somados.some(({ origem }) => origem === origemDaComplementar(complementar)),
  )
  if (!doMes.length && (!somados.length || (irrf && somados.every(ehFolha)))) return 0
  const deAgora = pagosDeAgora(contexto, func, r)
  const desfeitos = somados.filter(pagamento => !deAgora.some(outro => ehOMesmo(pagamento, outro)))
  // Uma folha reaberta volta a fechar: até lá não se sabe o imposto do mês.
  const naoMudou = irrf && !desfeitos.length && !cancelou
  if (desfeitos.some(ehFolha) || aSeguinteAindaAbate(contexto, func, competenciaIrrf)) return 0
  if (mudouPelaFicha(contexto, func, r)) return 0
  if (depois && !cancelou && !desfeitos.length) return irrfDepoisDaComplementar(contexto, func, r)
  if (naoMudou) return 0
  const rendimento = rendimentoDaFolha(contexto, func, r)
  const imposto = (outros: readonly OutroPagamentoNoMes[]) => irrfDoPagamento(rendimento, outros, contexto.baseLegal)
  const [antes, agora] = [imposto(somados), imposto(deAgora)]
  if ((desfeitos.length || cancelou) && agora.centavos > antes.centavos) return antes.centavos - agora.centavos
  const daFolha = Math.max(0, Math.min(irrf, antes.centavos) - agora.centavos)
  if (cancelou) return daFolha + agora.centavos - doQueSePagou(agora, deAgora)
  if (irrf) return daFolha
  const dosSomados = deAgora.filter(pagamento => somados.some(outro => ehOMesmo(pagamento, outro)))
  return Math.min(imposto(dosSomados).retidoAMaisCentavos, agora.retidoAMaisCentavos)
}
