/*
 * Shows a printable document in a full-screen modal dialog, inside a sandboxed iframe scaled to
 * the width of its box, with a button that turns the same HTML into a PDF. Once the frame loads,
 * the paper is prepared and only then measured; later window resizes repeat just the measuring.
 * Whatever is acquired on opening, such as the scroll lock and the resize listener, is released in
 * the dialog's close event.
 */
import { motivoDoErro } from '@/sessao/erros/frases'
import { travarRolagem } from '../ui/janelas/travarRolagem'
import { voltarFecha } from '../ui/janelas/voltarFechaJanela'
import { prepararPapel } from './ajuste'
import { semScripts } from './html'

const MARGEM_NA_TELA = 8

function botao(texto: string, aoClicar: () => void): HTMLButtonElement {
  const elemento = document.createElement('button')
  elemento.type = 'button'
  elemento.className =
    'min-h-11 shrink-0 rounded-md px-3 text-sm font-semibold text-white hover:bg-white/10 disabled:opacity-60'
  elemento.textContent = texto
  elemento.addEventListener('click', aoClicar)
  return elemento
}

/**
 * Runs of anything but letters, digits and hyphens become one hyphen, and accents survive: "Férias
 * 11/2026" gives "férias-11-2026.pdf".
 */
const nomeDoArquivo = (titulo: string): string =>
  `${(titulo || 'documento').replace(/[^\p{L}\p{N}-]+/gu, '-').toLowerCase()}.pdf`

/**
 * A folha inteira aparece na largura da caixa, que corta o que sobra do quadro; no celular, quem quer ler de perto aproxima com
 * os dedos. Encolhe-se o quadro, e não o papel com `zoom`: o Safari não encolhia as letras miúdas, e as últimas colunas saíam da
 * folha.
 */
export function caberNaLargura(quadro: HTMLIFrameElement): void {
  const folha = quadro.contentDocument?.querySelector<HTMLElement>('.folha')
  const largura = quadro.parentElement?.clientWidth
  if (!folha || !largura) return
  // The margin counts on both sides, and the cap at 1 keeps a wide box from enlarging the paper.
  // With a box of 405 and a sheet of 794, 405 / 810 gives 0.5; the frame is then laid out at 200%
  // and scaled by half, filling the box exactly.
  const escala = Math.min(1, largura / (folha.offsetWidth + 2 * MARGEM_NA_TELA))
  const inteiro = `${100 / escala}%`
  Object.assign(quadro.style, {
    width: inteiro,
    height: inteiro,
    transform: `scale(${escala})`,
    transformOrigin: '0 0',
  })
}

/** O papel por cima da tela inteira, com o botão que o entrega em PDF. */
export function abrirPreviaNoApp(html: string, titulo: string, aoAbrir?: (janela: Window) => void): void {
  const previa = document.createElement('dialog')
  previa.setAttribute('aria-label', titulo || 'Documento')
  previa.className =
    'fixed inset-0 m-0 flex h-dvh max-h-none w-screen max-w-none flex-col border-0 bg-[#eef2f7] p-0 outline-none'
  const soltarRolagem = travarRolagem()
  const soltarOVoltar = voltarFecha(() => previa.close())

  const barra = document.createElement('div')
  barra.className =
    'flex items-center justify-between gap-2 bg-slate-900 px-2 pt-[max(0.25rem,env(safe-area-inset-top))] pb-1 text-white'
  const nome = document.createElement('strong')
  nome.className = 'truncate text-sm'
  nome.textContent = 'Documento'
  const aviso = document.createElement('p')
  aviso.className = 'bg-red-600 px-4 py-2 text-sm text-white'
  aviso.setAttribute('role', 'alert')
  aviso.hidden = true
  const quadro = document.createElement('iframe')
  quadro.title = titulo || 'Documento'
  // Without allow-same-origin, contentDocument would be null and the paper could be neither
  // prepared nor measured. Scripts stay disabled in the frame because allow-scripts is absent.
  quadro.setAttribute('sandbox', 'allow-same-origin')
  quadro.className = 'block size-full border-0'
  quadro.srcdoc = semScripts(html)
  const caixa = document.createElement('div')
  caixa.className = 'min-h-0 w-full flex-1 overflow-hidden'
  caixa.append(quadro)

  const COMPARTILHAR = '⤴ Compartilhar'
  const compartilhar = botao(COMPARTILHAR, async () => {
    compartilhar.disabled = true
    compartilhar.textContent = 'gerando…'
    aviso.hidden = true
    try {
      // Loaded on the first click and inside the try, so a module that fails to load shows the
      // same notice as a failed export.
      const { exportarPdf } = await import('../pdf/pdfDoDocumento')
      const entrega = await exportarPdf(html, nomeDoArquivo(titulo))
      compartilhar.textContent = entrega === 'baixado' ? 'salvo nos downloads' : COMPARTILHAR
    } catch (erro) {
      compartilhar.textContent = '✗ não deu'
      aviso.textContent = `Não consegui gerar o PDF: ${motivoDoErro(erro)}`
      aviso.hidden = false
    } finally {
      compartilhar.disabled = false
    }
  })
  barra.append(
    botao('‹ Voltar', () => previa.close()),
    nome,
    compartilhar,
  )
  previa.append(barra, aviso, caixa)
  document.body.append(previa)

  const aoMudarDeTamanho = () => caberNaLargura(quadro)
  quadro.addEventListener('load', async () => {
    quadro.contentDocument?.querySelector('[data-imprimir]')?.remove()
    if (quadro.contentWindow) aoAbrir?.(quadro.contentWindow)
    if (quadro.contentDocument) await prepararPapel(quadro.contentDocument)
    caberNaLargura(quadro)
  })
  window.addEventListener('resize', aoMudarDeTamanho)
  // The back button and Esc both end in this event, so cleanup belongs here and not in the
  // button's handler.
  previa.addEventListener('close', () => {
    window.removeEventListener('resize', aoMudarDeTamanho)
    soltarRolagem()
    soltarOVoltar()
    previa.remove()
  })
  previa.showModal()
}
