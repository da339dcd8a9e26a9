import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Mes } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { inssDaFolha } from '../calculo/descontos'
import { basesDoResultado, rendimentosTributaveis } from '../calculo/resultado'
import type { ResultadoDaFolha } from '../calculo/tipos'
import { irrfDoPagamento } from '../tabelas/irrf'
import { comoReabrir, devolveImposto, NA_DECLARACAO, NO_AJUSTE_ANUAL } from './devolucaoDoImposto'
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
    return [{ rotulo, de, para, porDecidir: true }]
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
