import { ehAplicativoNativo } from '@nuvem/cliente/aparelho'
import { ehCelularOuTablet } from '../pdf/entrega'
import { prepararPapel } from './ajuste'
import { semScripts } from './html'
import { abrirPreviaNoApp } from './previa'

/**
 * No celular o papel abre por cima da tela, com o botão de compartilhar: uma janela nova não imprime direito, e no
 * aplicativo nem existe. Quem chama só abre uma janela quando isto é falso.
 */
export const papelNaPropriaTela = (): boolean => ehAplicativoNativo() || ehCelularOuTablet(navigator)

const tituloDe = (html: string): string =>
  new DOMParser().parseFromString(html, 'text/html').title.trim() || 'Documento'

async function imprimir(janela: Window): Promise<void> {
  await prepararPapel(janela.document)
  if (janela.closed) return
  janela.focus()
  janela.print()
}

/**
 * Mostra o papel e devolve o que dizer à pessoa quando não deu. `janela` é a que quem chama abriu no clique; o papel
 * manda nela se imprimir, e quem faz isso é esta tela: a política do site não deixa rodar script escrito no papel.
 * Pelo mesmo motivo, é daqui que se liga o botão marcado com `data-imprimir`, e o mais que o papel faça, em `aoAbrir`.
 */
export function abrirPapel(
  html: string,
  oQue: string,
  janela?: Window | null,
  aoAbrir?: (janela: Window) => void,
): string | null {
  if (papelNaPropriaTela()) {
    janela?.close()
    abrirPreviaNoApp(html, tituloDe(html), aoAbrir)
    return null
  }
  const aberta = janela ?? window.open('', '_blank')
  if (!aberta) return `O navegador bloqueou a janela. Libere os pop-ups deste site para abrir ${oQue}.`
  if (aberta.closed) return `A janela se fechou antes da hora. Peça ${oQue} de novo.`
  const { document: documento } = aberta
  documento.open()
  documento.write(semScripts(html))
  documento.close()
  documento.querySelector('[data-imprimir]')?.addEventListener('click', () => imprimir(aberta))
  aoAbrir?.(aberta)
  if (html.includes('window.print()')) void imprimir(aberta)
  return null
}
