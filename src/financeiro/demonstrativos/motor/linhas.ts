/*
 * Builds the statement's lines from a plan and from facts already spread over columns, then
 * flattens them for display or traces a cell back to its facts. montarLinhas indexes each column
 * by linhaId and walks the plan depth first; finished lines go into a shared map that totals and
 * ratios read. Whatever a total or ratio names must therefore be built before it. Signs stay on
 * the lines, and are applied when a parent adds up its parts.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { percentualSobre } from '../../percentual'
import { type Distribuicao, ehColunaDoPeriodo } from './colunas'
import type {
  CelulaDoDemonstrativo as Celula,
  FatoDoDemonstrativo as Fato,
  LinhaDoDemonstrativo as Linha,
  LinhaDoPlano,
} from './tipos'

/** A lista de uma soma só se monta quando alguém a abre: um ano tem dezenas de milhares de lançamentos. */
export const celula = (valorCentavos = 0, lancamentos = 0, listar: () => Fato[] = () => []): Celula => ({
  valorCentavos,
  lancamentos,
  // Spreading a cell runs this getter and fixes its result, so copying a filled cell would build
  // the list right away.
  get fatos() {
    return listar()
  },
  av: null,
  ah: null,
  orcadoCentavos: null,
  desvioCentavos: null,
  desvioPct: null,
  pct: null,
})

/**
 * The sign changes the value but not the count: 1000 with sign 1 and 200 with sign −1 give 800,
 * while their entries add up. The listed facts keep their raw values and are ordered by n, which
 * must have been numbered beforehand.
 */
const somar = (partes: readonly (readonly [Celula, sinal: number])[]): Celula =>
  celula(
    partes.reduce((soma, [{ valorCentavos }, sinal]) => soma + valorCentavos * sinal, 0),
    partes.reduce((soma, [{ lancamentos }]) => soma + lancamentos, 0),
    () => partes.flatMap(([parte]) => parte.fatos).sort((a, b) => a.n! - b.n!),
  )

const dosFatos = (fatos: Fato[] = []): Celula =>
  celula(
    fatos.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0),
    fatos.length,
    () => fatos,
  )

export function montarLinhas(plano: readonly LinhaDoPlano[], { colunas, fatos }: Distribuicao): Linha[] {
  const porLinha = fatos.map(daColuna => agruparPor(daColuna, ({ linhaId }) => linhaId))
  // A total column adds only period columns, so a comparison column does not inflate it.
  const doPeriodo = porLinha.filter((_, i) => ehColunaDoPeriodo(colunas[i]!))
  const prontas = new Map<string, Linha>()

  const daFolha = (id: string, coluna: number): Celula =>
    colunas[coluna]!.total
      ? somar(doPeriodo.map(uma => [dosFatos(uma.get(id)), 1]))
      : dosFatos(porLinha[coluna]!.get(id))

  // Percentages are worked out from the column's own amounts, so a total column divides totals
  // instead of averaging ratios. Only the numerator takes its line's sign.
  function daRazao(ids: readonly string[], coluna: number): Celula {
    const [numerador, denominador] = ids.map(id => prontas.get(id)!) as [Linha, Linha]
    const parte = numerador.celulas[coluna]!.valorCentavos * numerador.sinal
    return { ...celula(), pct: percentualSobre(parte, denominador.celulas[coluna]!.valorCentavos) }
  }

  function montar({ filhos: doPlano, razao, ...entrada }: LinhaDoPlano): Linha {
    // Children come first because the parent's cells are sums of theirs. An empty filhos array
    // still counts as parts: such a group totals zero and does not look for facts under its own
    // id.
    const filhos = doPlano?.map(montar)
    const partes = filhos ?? entrada.soma?.map(id => prontas.get(id)!)
    const celulas = colunas.map((_, i) =>
      razao
        ? daRazao(razao, i)
        : partes
          ? somar(partes.map(parte => [parte.celulas[i]!, parte.sinal]))
          : daFolha(entrada.id, i),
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
      // Signs multiply on the way down: a line with sign 1 inside a group with −1 has effect −1,
      // and a −1 inside that group would come back to 1.
      const efeito = linha.sinal * acima
      return [{ ...linha, nivel, efeito }, ...(aberta(linha, nivel) ? descer(linha.filhos, nivel + 1, efeito) : [])]
    })
  return descer(linhas, 0, 1)
}

/** Os lançamentos de uma célula, cada um com o sinal com que entra nela. */
export function lancamentosDaCelula(linhas: readonly Linha[], linha: Linha, coluna: number) {
  // The walk starts at 1 whatever the line's own sign, because the amounts are relative to this
  // cell. Opening a total made of a group with sign −1 shows a 4000 fact of that group as −4000;
  // opening the group itself shows 4000.
  const sinais = new Map<string, number>()
  function descer({ id, soma, filhos }: Linha, sinal: number): void {
    sinais.set(id, sinal)
    for (const parte of soma ? linhas.filter(uma => soma.includes(uma.id)) : filhos) descer(parte, sinal * parte.sinal)
  }
  descer(linha, 1)
  return linha.celulas[coluna]!.fatos.map(fato => ({ fato, centavos: fato.valorCentavos * sinais.get(fato.linhaId)! }))
}
