import { FONTE_DO_PAPEL } from '../papel/desenho'
import { ENDERECO_DA_FONTE, fonteEmbutida } from '../papel/estilo'
import { ehFonteDoEstudio, FONTE_DA_ASSINATURA, regraDaFonte, regrasDasFontes } from './fontesDoEstudio'

const carregadas = new Set<string>()

/**
 * The name goes into `data-fontes-estudio`, by which the element can be found.
 */
function escreverRegras(regras: string, nome: string): void {
  const estilo = document.createElement('style')
  estilo.dataset.fontesEstudio = nome
  estilo.textContent = regras
  document.head.append(estilo)
}

/** Apresenta as fontes à página; o navegador só baixa a que algum texto usar. */
export function carregarFontesDoEstudio(ids: readonly string[]): void {
  // Repeated, unknown and already loaded ids drop out here; if nothing is left, no empty style
  // element is added.
  const novas = [...new Set(ids)].filter(id => ehFonteDoEstudio(id) && !carregadas.has(id))
  if (!novas.length) return
  for (const id of novas) carregadas.add(id)
  escreverRegras(regrasDasFontes(novas), novas.join(','))
}

export function carregarFonteDaAssinatura(): void {
  const { familia } = FONTE_DA_ASSINATURA
  if (carregadas.has(familia)) return
  carregadas.add(familia)
  escreverRegras(regraDaFonte(FONTE_DA_ASSINATURA), familia)
}

export function carregarFonteDoPapel(): void {
  if (carregadas.has(FONTE_DO_PAPEL)) return
  carregadas.add(FONTE_DO_PAPEL)
  escreverRegras(fonteEmbutida(ENDERECO_DA_FONTE), FONTE_DO_PAPEL)
}
