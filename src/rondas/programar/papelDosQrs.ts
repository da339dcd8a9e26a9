/*
 * Turns a round's checkpoints into a printable HTML document, one QR label per A4 sheet, and opens
 * it. The window is settled first, then the HTML is built as a string and both go to abrirPapel;
 * the result is null or a message to show the user.
 */
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import { escaparHtml, partirPalavrasCompridas } from '@/data/papel/html'
import { imagemDoQr } from '@/data/qr/desenhoDoQr'
import { textoDoQrDoPonto } from '../fazer/confirmarPonto'
import type { Ronda } from '../tipos'

type RondaComPontos = Pick<Ronda, 'id' | 'nome' | 'checkpoints'>

/** Uma etiqueta por folha: o bloco é um milímetro mais baixo que o papel, para não sobrar uma folha em branco. */
export function papelDosQrs({ id, nome, checkpoints }: RondaComPontos): string {
  // toSorted copies, so the caller's checkpoint order stays as it was.
  const etiquetas = checkpoints
    .toSorted((a, b) => a.ordem - b.ordem)
    .map(
      ponto => `<section><img src="${imagemDoQr(textoDoQrDoPonto(id, ponto.id), 1)}" alt="">
<h1>${ponto.ordem}. ${escaparHtml(ponto.nome)}</h1><strong>${escaparHtml(nome)}</strong>
<small>Escaneie pelo app "Minha Ronda" quando o GPS falhar</small></section>`,
    )
  // A4 is 297 mm high; two 8 mm margins leave 281, hence the 280 mm section.
  return `<!doctype html>
<html lang="pt-BR"><head><meta charset="utf-8"><title>QR Codes — ${escaparHtml(nome)}</title>
<style>
@page{size:A4;margin:8mm 10mm}
*{box-sizing:border-box}
body{margin:0;font-family:system-ui,-apple-system,'Segoe UI',Roboto,Arial,sans-serif;color:#0f172a}
section{height:280mm;display:flex;flex-direction:column;align-items:center;justify-content:center;gap:5mm;text-align:center;break-after:page}
section:last-of-type{break-after:auto}
img{width:340px;height:340px}
h1{margin:0;font-size:22pt;text-transform:uppercase}
strong{font-size:14pt;text-transform:uppercase}
small{font-size:10pt;color:#475569}
</style></head><body>${partirPalavrasCompridas(etiquetas.join(''))}<script>addEventListener('load', () => window.print())</script></body></html>`
}

/** Responde o que dizer à pessoa quando não deu. */
export function imprimirQrs(ronda: RondaComPontos): string | null {
  const naPropriaTela = papelNaPropriaTela()
  // Opened before the QR codes are drawn, because browsers block pop-ups that come too long after
  // the click.
  const janela = naPropriaTela ? null : window.open('', '_blank')
  if (!naPropriaTela && !janela) return 'Libere pop-ups para imprimir os QRs.'
  try {
    return abrirPapel(papelDosQrs(ronda), 'os QRs', janela)
  } catch (erro) {
    // Otherwise a failure would leave a blank tab behind.
    janela?.close()
    return `Não consegui gerar os QR codes: ${(erro as Error)?.message || 'erro desconhecido'}.`
  }
}
