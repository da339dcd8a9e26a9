import type { Ferias } from '@/afastamentos/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia, Mes } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import type { DecimoPago } from '../calculo/contexto'
import { inssDaFolha } from '../calculo/descontos'
import { basesDoResultado, rendimentosTributaveis } from '../calculo/resultado'
import type { ResultadoDaFolha } from '../calculo/tipos'
import { inssDoEmpregado } from '../tabelas/inss'
import { type DeducoesDaPessoa, irrfDoMes, irrfDoPagamento } from '../tabelas/irrf'
import { comoReabrir, REABRA_SO_ESTA_PESSOA } from './comoReabrir'
import { devolveImposto, NA_DECLARACAO, NO_AJUSTE_ANUAL } from './devolucaoDoImposto'
import { type JaLancado, MENOS_DO_QUE_ISTO_NAO_SE_ACERTA } from './diferencasDaPessoa'
import type { OutraDiferenca } from './tipos'

interface FolhaPaga {
  r: ResultadoDaFolha
  competencia: Mes
  lancados: readonly JaLancado[]
  irrfDeOutroAno: boolean
  /** O imposto já se refaz por outra razão, e pela tabela de hoje. */
  irrfJaDito: boolean
  /** O que a folha reteria com o que depois dela se pagou no mesmo mês. */
  irrfComOsDeAgora: () => number
}

/**
 * A folha reteve pela tabela que havia ao fechar. Com tudo o mais como então, só a que o governo publicou, ou a plataforma
 * corrigiu, depois dela explica que hoje se retivesse outro valor.
 */
export function tributosDeOutraTabela(
  { r, competencia, lancados, irrfDeOutroAno, irrfJaDito, irrfComOsDeAgora }: FolhaPaga,
  baseLegal: BaseParaCalculo,
): OutraDiferenca[] {
  const porDecidir = (tributo: string, de: number, para: number, como: string): OutraDiferenca[] => {
    // O que não coube no líquido segue como desconto no mês seguinte.
    const naoCoube = para > de && r.descontoAdiado > 0
    if (naoCoube || Math.abs(para - de) < MENOS_DO_QUE_ISTO_NAO_SE_ACERTA) return []
    const rotulo = `${tributo}, pela tabela que saiu depois de fechada a folha — ${como}`
    return [{ rotulo, de, para, porDecidir: true, ...(como === REABRA_SO_ESTA_PESSOA && { deTodos: 'folha' }) }]
  }
  const inss = inssDaFolha(basesDoResultado(r).inss, r, competencia, baseLegal).aReter
  const rendimento = {
    competencia: r.competenciaIrrf,
    brutoCentavos: rendimentosTributaveis(r),
    inssCentavos: r.inss,
    ...r.deducoesDoIrrf,
  }
  const sozinha = irrfDoPagamento(rendimento, r.outrosPagamentos ?? [], baseLegal).centavos
  const distancia = (centavos: number) => Math.abs(centavos - r.irrf)
  // Uma complementar, ou o acerto de quem saiu, já pode ter retido o que faltava ao mês.
  const doMes = distancia(sozinha) < MENOS_DO_QUE_ISTO_NAO_SE_ACERTA ? sozinha : irrfComOsDeAgora()
  const irrf = distancia(doMes) < distancia(sozinha) ? doMes : sozinha
  const devolvido = somaDe(lancados.filter(devolveImposto), ({ valorCentavos }) => valorCentavos)
  const retido = Math.max(Math.min(r.irrf, irrf), r.irrf - devolvido)
  return [
    ...porDecidir('INSS do mês', r.inss, inss, comoReabrir(lancados, 'combine-o com o contador')),
    ...(irrfJaDito
      ? []
      : porDecidir(
          'Imposto de renda do mês',
          retido,
          irrf,
          irrfDeOutroAno ? NA_DECLARACAO : comoReabrir(lancados, NO_AJUSTE_ANUAL),
        )),
  ]
}

interface PagoAntesDaFolha extends Pick<FolhaPaga, 'r' | 'competencia'> {
  ferias: readonly Ferias[]
  decimo: DecimoPago | undefined
  hoje: Dia
}

const NUM_REEMBOLSO = 'devolva-o num reembolso'

/**
 * O que se tributou à parte, antes da folha, pela tabela que então havia, e que ela não acerta ao refazer-se: as férias que começam no
 * mês e, em dezembro, o 13º.
 */
export function tributosPagosAntesDaFolha(
  { r, competencia, ferias, decimo, hoje }: PagoAntesDaFolha,
  baseLegal: BaseParaCalculo,
): OutraDiferenca[] {
  const porDecidir = (rotulo: string, de: number, para: number): OutraDiferenca[] =>
    Math.abs(para - de) < MENOS_DO_QUE_ISTO_NAO_SE_ACERTA ? [] : [{ rotulo, de, para, porDecidir: true }]
  const doRecibo = ferias.flatMap(({ status, inicio, valores }) => {
    if (status !== 'Paga' || valores?.dependentes === undefined || !inicio.startsWith(competencia)) return []
    const { baseTributavelCentavos, inssCentavos, irrfCentavos, pagamentoISO, dependentes } = valores
    const rendimento = { competencia: pagamentoISO.slice(0, 7), brutoCentavos: baseTributavelCentavos, inssCentavos }
    const { centavos } = irrfDoMes({ ...rendimento, dependentes, pensaoCentavos: 0 }, baseLegal)
    const doAno = pagamentoISO.slice(0, 4) === hoje.slice(0, 4)
    const como = centavos < irrfCentavos && doAno ? NUM_REEMBOLSO : NO_AJUSTE_ANUAL
    const rotulo = `Imposto das férias de ${diaBr(inicio)}, pela tabela que saiu depois de pagas — ${como}`
    return porDecidir(rotulo, irrfCentavos, centavos)
  })
  // O INSS das férias abate-se no do salário do mês; sem salário que chegue, o que sobra fica por devolver.
  const { inssRetidoCentavos = 0, recibos = [] } = r.ferias ?? {}
  const doMes = () => inssDaFolha(basesDoResultado(r).inss, r, competencia, baseLegal).doMes
  const sobra = inssRetidoCentavos && recibos.every(({ pago }) => pago) ? Math.max(0, inssRetidoCentavos - doMes()) : 0
  return [
    ...doRecibo,
    ...porDecidir(
      `INSS das férias, pela tabela que saiu depois de pagas — ${NUM_REEMBOLSO}`,
      inssRetidoCentavos,
      inssRetidoCentavos - sobra,
    ),
    ...(decimo?.deducoesDoIrrf
      ? porDecidir(
          `INSS e imposto do 13º de ${competencia.slice(0, 4)}, pela tabela que saiu depois de ele fechar — para os acertar, reabra o 13º`,
          decimo.inssCentavos + decimo.irrfCentavos,
          tributosDoDecimo({ ...decimo.deducoesDoIrrf, brutoCentavos: decimo.brutoCentavos, competencia }, baseLegal),
        ).map(diferenca => ({ ...diferenca, deTodos: 'decimo' as const }))
      : []),
  ]
}

function tributosDoDecimo(
  rendimento: DeducoesDaPessoa & { brutoCentavos: number; competencia: Mes },
  baseLegal: BaseParaCalculo,
): number {
  const inssCentavos = inssDoEmpregado(rendimento.brutoCentavos, rendimento.competencia, baseLegal)
  return inssCentavos + irrfDoMes({ ...rendimento, inssCentavos }, baseLegal).centavos
}
