/*
 * Prints the A4 plate whose QR code ties a place to its checklist template. It asks the server for
 * the code's text and the name, builds a self-contained HTML page, and hands it to the window that
 * will show it. The window has to be opened before the first wait, so it is a parameter default
 * and not a step in the body.
 */
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import { escaparHtml, partirPalavrasCompridas } from '@/data/papel/html'
import { imagemDoQr } from '@/data/qr/desenhoDoQr'
import { lerQrDaPlaca } from './tratativa'

interface Placa {
  nome: string
  /** O posto ou o cliente. */
  subtitulo: string
  /** O que o código diz. */
  texto: string
}

/**
 * Name and subtitle are escaped before they enter the markup, and long words are broken
 * afterwards. The page prints itself once loaded, image included. The plate fits one sheet: A4 is
 * 297mm high, less 8mm of margin above and below leaves 281mm, and the plate takes 276mm, border
 * and padding included.
 */
const papelDaPlaca = ({ nome, subtitulo, texto }: Placa): string => `<!doctype html>
<html lang="pt-BR"><head><meta charset="utf-8"/><meta name="viewport" content="width=device-width"/>
<title>QR do local — ${escaparHtml(nome)}</title>
<style>
@page{size:A4;margin:8mm 10mm}
*{box-sizing:border-box}
body{margin:0;font-family:system-ui,-apple-system,'Segoe UI',Roboto,Arial,sans-serif;color:#0f172a}
.placa{height:276mm;border:2px solid #0f172a;border-radius:6mm;padding:10mm;display:flex;flex-direction:column;align-items:center;justify-content:center;gap:8mm;text-align:center}
h1{margin:0;font-size:30pt;font-weight:700}
.local{min-height:1.3em;font-size:16pt}
img{width:120mm;height:120mm}
.como{max-width:150mm;font-size:12pt}
</style></head>
<body><div class="placa">${partirPalavrasCompridas(`<h1>${escaparHtml(nome)}</h1><div class="local">${escaparHtml(subtitulo)}</div>`)}
<img src="${imagemDoQr(texto)}" alt="QR do local"/>
<div class="como">Leia este QR pelo aplicativo ao começar o checklist. Ele confirma que o checklist foi feito aqui. Não retire esta placa.</div></div>
<script>addEventListener('load', () => window.print())</script></body></html>`

/** Abre a placa para imprimir; responde o que dizer à pessoa quando não deu. */
export async function imprimirPlacaDoQr(
  modeloId: string,
  subtitulo: string,
  // Aberta já no clique: depois de uma espera, o navegador a bloquearia.
  janela = papelNaPropriaTela() ? null : window.open('', '_blank'),
): Promise<string | null> {
  try {
    const { texto, nome } = await lerQrDaPlaca(modeloId)
    return abrirPapel(papelDaPlaca({ nome, subtitulo, texto }), 'a placa do QR', janela)
  } catch (erro) {
    // The window was opened empty, so a failure has to close it or the person is left with a blank
    // tab. It is null when the page opens in the app's own screen.
    janela?.close()
    return (erro as Error).message || 'Não consegui gerar o QR.'
  }
}
