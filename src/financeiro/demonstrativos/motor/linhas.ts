import { agruparPor } from '@/data/empresa/agruparPor'
import { percentualSobre } from '../../percentual'
import { type Distribuicao, ehColunaDoPeriodo } from './colunas'
import type {
  CelulaDoDemonstrativo as Celula,
  FatoDoDemonstrativo as Fato,
  LinhaDoDemonstrativo as Linha,
  LinhaDoPlano,
} from './tipos'

export const celula = (valorCentavos = 0, fatos: Fato[] = []): Celula => ({
  valorCentavos,
  lancamentos: fatos.length,
  fatos,
  av: null,
  ah: null,
  orcadoCentavos: null,
  desvioCentavos: null,
  desvioPct: null,
  pct: null,
})

const naOrdem = (listas: Fato[][]): Fato[] => ([] as Fato[]).concat(...listas).sort((a, b) => a.n! - b.n!)

const somar = (partes: readonly Linha[], coluna: number): Celula =>
  celula(
    partes.reduce((soma, { celulas, sinal }) => soma + celulas[coluna]!.valorCentavos * sinal, 0),
    naOrdem(partes.map(({ celulas }) => celulas[coluna]!.fatos)),
  )

export function montarLinhas(plano: readonly LinhaDoPlano[], { colunas, fatos }: Distribuicao): Linha[] {
  const porLinha = fatos.map(daColuna => agruparPor(daColuna, ({ linhaId }) => linhaId))
  const doPeriodo = porLinha.filter((_, i) => ehColunaDoPeriodo(colunas[i]!))
  const prontas = new Map<string, Linha>()

  function daFolha(id: string, coluna: number): Celula {
    const dela = colunas[coluna]!.total
      ? naOrdem(doPeriodo.map(uma => uma.get(id) ?? []))
      : (porLinha[coluna]!.get(id) ?? [])
    return celula(
      dela.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0),
      dela,
    )
  }

  function daRazao(ids: readonly string[], coluna: number): Celula {
    const [numerador, denominador] = ids.map(id => prontas.get(id)!) as [Linha, Linha]
    const parte = numerador.celulas[coluna]!.valorCentavos * numerador.sinal
    return { ...celula(), pct: percentualSobre(parte, denominador.celulas[coluna]!.valorCentavos) }
  }

  function montar({ filhos: doPlano, razao, ...entrada }: LinhaDoPlano): Linha {
    const filhos = doPlano?.map(montar)
    const partes = filhos ?? entrada.soma?.map(id => prontas.get(id)!)
    const celulas = colunas.map((_, i) =>
      razao ? daRazao(razao, i) : partes ? somar(partes, i) : daFolha(entrada.id, i),
    )
    const linha = { ...entrada, nivel: 0, celulas, filhos: filhos ?? [] }
    prontas.set(linha.id, linha)
    return linha
  }
  return plano.map(montar)
}

export interface LinhaAVista extends Linha {
  /** Subir é bom (1), ruim (−1) ou indiferente (0) para o resultado. */
  efeito: number
}

interface Abertura {
  aberta?: (linha: Linha, nivel: number) => boolean
  zeros?: boolean
}

const temNumero = ({ celulas }: Linha) =>
  celulas.some(({ valorCentavos, lancamentos, orcadoCentavos }) => valorCentavos || lancamentos || orcadoCentavos)

/** Cada linha seguida das filhas. Totais, saldos e indicadores ficam mesmo zerados. */
export function achatarLinhas(linhas: readonly Linha[], { aberta = () => true, zeros = true }: Abertura = {}) {
  const fica = (linha: Linha) => zeros || ['total', 'saldo', 'indicador'].includes(linha.tipo) || temNumero(linha)
  const descer = (irmas: readonly Linha[], nivel: number, acima: number): LinhaAVista[] =>
    irmas.filter(fica).flatMap(linha => {
      const efeito = linha.sinal * acima
      return [{ ...linha, nivel, efeito }, ...(aberta(linha, nivel) ? descer(linha.filhos, nivel + 1, efeito) : [])]
    })
  return descer(linhas, 0, 1)
}

/** Os lançamentos de uma célula, cada um com o sinal com que entra nela. */
export function lancamentosDaCelula(linhas: readonly Linha[], linha: Linha, coluna: number) {
  const sinais = new Map<string, number>()
  function descer({ id, soma, filhos }: Linha, sinal: number): void {
    sinais.set(id, sinal)
    for (const parte of soma ? linhas.filter(uma => soma.includes(uma.id)) : filhos) descer(parte, sinal * parte.sinal)
  }
  descer(linha, 1)
  return linha.celulas[coluna]!.fatos.map(fato => ({ fato, centavos: fato.valorCentavos * sinais.get(fato.linhaId)! }))
}
