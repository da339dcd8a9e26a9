/*
 * Narrows the reconciliation rows to those that pass each condition filled in on a filter, keeping
 * their order and leaving the rows untouched. A condition left empty, null or undefined lets rows
 * through. The text searched in a row is built on first use and kept by its transaction object, so
 * later searches just look inside ready strings.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { normalizarTexto, soDigitos } from '@/data/texto/basico'
import { decimalDosCentavos, formatarCentavosSemMoeda } from '@/data/texto/dinheiro'
import { estaFeita, type LinhaNaTela, type SituacaoNaTela } from './tipos'

export interface FiltroDasLinhas {
  texto?: string
  favorecido?: string
  minCentavos?: number | null
  maxCentavos?: number | null
  lado?: string
  situacao?: SituacaoNaTela | 'pendentes' | 'feitas' | 'todas'
  categoriaId?: string
  de?: Dia
  ate?: Dia
}

export const SEM_FILTRO: Required<FiltroDasLinhas> = {
  texto: '',
  favorecido: '',
  minCentavos: null,
  maxCentavos: null,
  lado: '',
  situacao: 'todas',
  categoriaId: '',
  de: '',
  ate: '',
}

/**
 * An entry lasts as long as its transaction object, so memo, amount and date must not change while
 * that object stays the same.
 */
const textos = new WeakMap<LinhaNaTela['transacao'], { memo: string; tudo: string }>()

/** Preparados uma vez por linha, e não a cada tecla. */
function textosDaLinha({ transacao, memo, valorCentavos, data }: LinhaNaTela) {
  let prontos = textos.get(transacao)
  if (!prontos) {
    const absoluto = Math.abs(valorCentavos)
    const valor = formatarCentavosSemMoeda(absoluto)
    const formas = [valor, valor.replaceAll('.', ''), decimalDosCentavos(absoluto), data, diaBr(data)]
    const normalizado = normalizarTexto(memo)
    // The line breaks stop a one-line search from matching the end of one form joined to the start
    // of the next.
    prontos = { memo: normalizado, tudo: [normalizado, ...formas].join('\n') }
    textos.set(transacao, prontos)
  }
  return prontos
}

function naSituacao(linha: LinhaNaTela, situacao: FiltroDasLinhas['situacao'] = 'todas'): boolean {
  if (situacao === 'pendentes' || situacao === 'feitas') return estaFeita(linha) === (situacao === 'feitas')
  return situacao === 'todas' || situacao === linha.situacao
}

/**
 * Drops the sign, so a typed -5000 limits like 5000; undefined or NaN means no limit.
 */
const limite = (centavos: number | undefined, semLimite: number) =>
  Number.isFinite(centavos) ? Math.round(Math.abs(centavos!)) : semLimite

export function filtrarLinhasNaTela(linhas: readonly LinhaNaTela[], filtro: FiltroDasLinhas): LinhaNaTela[] {
  const { de, ate, lado, categoriaId } = filtro
  const texto = normalizarTexto(filtro.texto).trim()
  const nome = normalizarTexto(filtro.favorecido).trim()
  // Fewer than three digits would match too many documents, so they are compared with names and
  // memos alone.
  const digitos = soDigitos(nome)
  const minimo = limite(filtro.minCentavos ?? undefined, 0)
  const maximo = limite(filtro.maxCentavos ?? undefined, Infinity)
  const doFavorecido = (linha: LinhaNaTela) =>
    textosDaLinha(linha).memo.includes(nome) ||
    linha.favorecido.toLowerCase().includes(nome) ||
    (digitos.length >= 3 && !!linha.documentoDigitos?.includes(digitos))

  return linhas.filter(linha => {
    const { data, valorCentavos } = linha
    if ((de && data < de) || (ate && data > ate) || !naSituacao(linha, filtro.situacao)) return false
    // A row of zero centavos belongs to neither side.
    if ((lado === 'entradas' && valorCentavos <= 0) || (lado === 'saidas' && valorCentavos >= 0)) return false
    if (Math.abs(valorCentavos) < minimo || Math.abs(valorCentavos) > maximo) return false
    if (categoriaId && linha.categoriaSugeridaId !== categoriaId) return false
    return (!texto || textosDaLinha(linha).tudo.includes(texto)) && (!nome || doFavorecido(linha))
  })
}
