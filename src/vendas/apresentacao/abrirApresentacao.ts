import { abrirPapel } from '@/data/papel/abrir'
import { type JanelaDoDeck, mostrarImagensDoDeck, roteiroDoApresentador } from './roteiros'

const VARIAVEIS =
  /<script>window\.__notasDoDeck=(\[.*\]);window\.__larguraDoSlide=(\d+);window\.__alturaDoSlide=(\d+)<\/script>/s

/** Faz na janela o que o arquivo exportado faz por si: ali a política do site não deixa rodar os scripts dele. */
function ligarDeck(janela: JanelaDoDeck, html: string): void {
  const [, notas = '[]', largura, altura] = VARIAVEIS.exec(html) ?? []
  janela.__notasDoDeck = JSON.parse(notas) as string[]
  janela.__larguraDoSlide = Number(largura)
  janela.__alturaDoSlide = Number(altura)
  mostrarImagensDoDeck(janela)
  roteiroDoApresentador(janela)
}

/**
 * Mostra a apresentação com os botões dela, e devolve o que dizer à pessoa quando não deu. Recebe a página de
 * `montarPaginaDoDeck`: no celular, é dela que sai o PDF. `janela` é a que quem chama abriu no clique.
 */
export const abrirApresentacao = (html: string, janela?: Window | null): string | null =>
  abrirPapel(html, 'a apresentação', janela, aberta => ligarDeck(aberta as JanelaDoDeck, html))
