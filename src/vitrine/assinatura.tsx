/*
 * Shows the signature pad and the fonts used for presentations and badges, and exports a small
 * slide deck as PDF. The deck is an HTML string assembled once when the module loads, with its own
 * font rules and page size, and it is handed to the exporter only on a click. The component loads
 * the same font catalogue into the page for the on-screen samples, and it keeps the drawn
 * signature in local state.
 */
import { FileDown, PenLine } from 'lucide-react'
import { useEffect, useState } from 'react'
import { AssinaturaPad } from '@/assinaturas/pad/AssinaturaPad'
import { carregarFonteDaAssinatura, carregarFontesDoEstudio } from '@/data/fontes/carregarFontes'
import {
  FONTE_DA_ASSINATURA,
  familiaComReserva,
  fontesDoEstudio,
  pilhaDaFonte,
  regrasDasFontes,
} from '@/data/fontes/fontesDoEstudio'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'

/**
 * One section per font id. The font stack lands inside a double-quoted style attribute, so it must
 * not contain double quotes itself. The ids have to match those given to regrasDasFontes below, or
 * a slide would name a font the document has no rule for.
 */
const SLIDES = ['lora', 'sora', 'fraunces'].map(
  id => `<section><h1 style="font-family:${pilhaDaFonte(id)}">Proteção com gente por perto</h1></section>`,
)
/**
 * The page is 16:9: 297 × 9 / 16 = 167.06 mm. Sections are 167 mm high, a hair less than the page,
 * so rounding can't push one onto a second sheet. The break is left off the last section to avoid
 * a blank page at the end, so three sections give three pages.
 */
const APRESENTACAO = `<!doctype html><meta charset="utf-8"><title>Apresentação</title><style>
${regrasDasFontes(['lora', 'sora', 'fraunces'])}
@page{size:297mm 167.06mm;margin:0}
body{margin:0}
section{display:flex;align-items:center;justify-content:center;height:167mm;background:#1e3a8a;color:#fff;font-size:24px}
section:not(:last-child){break-after:page}
</style><body>${SLIDES.join('')}</body>`

async function baixarApresentacao() {
  // Imported on demand, so the PDF code is fetched at the first click and not with the page; later
  // clicks reuse the loaded module.
  const { exportarPdf } = await import('@/data/pdf/pdfDoDocumento')
  await exportarPdf(APRESENTACAO, 'apresentacao.pdf')
}

export function SecaoDeAssinatura() {
  const [aberto, setAberto] = useState(false)
  const [imagem, setImagem] = useState('')
  // Runs on mount because of the empty dependency list. It asks for every font in the catalogue,
  // since the list below writes each name in its own font, and for the signature font of the
  // sample name. Nothing waits for the loading, so the text can appear before its font does.
  useEffect(() => {
    carregarFontesDoEstudio(fontesDoEstudio.map(({ id }) => id))
    carregarFonteDaAssinatura()
  }, [])
  return (
    <div className="grid items-start gap-4 lg:grid-cols-2">
      <Cartao className="flex flex-col gap-3">
        <CartaoTitulo>Assinar</CartaoTitulo>
        {imagem && <img src={imagem} alt="Sua assinatura" className="w-60 self-center" />}
        <p className="text-center text-3xl" style={{ fontFamily: familiaComReserva(FONTE_DA_ASSINATURA) }}>
          Conceição de Araújo
        </p>
        <Botao
          variante="secundario"
          icone={<PenLine aria-hidden size={16} />}
          className="self-start"
          onClick={() => setAberto(true)}
        >
          Desenhar a assinatura
        </Botao>
        {aberto && (
          <AssinaturaPad
            titulo="Sua assinatura"
            subtitulo="Assine com o dedo ou o mouse dentro do quadro."
            confirmarLabel="Usar esta assinatura"
            aoConfirmar={desenho => {
              // The drawing goes directly into the src of an image, so it has to be something an
              // img can load. Cancelling skips this line and keeps the earlier signature.
              setImagem(desenho)
              setAberto(false)
            }}
            aoCancelar={() => setAberto(false)}
          />
        )}
      </Cartao>
      <Cartao className="flex flex-col gap-3">
        <CartaoTitulo>Fontes das apresentações e dos crachás</CartaoTitulo>
        <ul className="grid grid-cols-2 gap-x-4 gap-y-1 text-lg">
          {fontesDoEstudio.map(({ id, nome }) => (
            <li key={id} className="truncate" style={{ fontFamily: pilhaDaFonte(id) }}>
              {nome}
            </li>
          ))}
        </ul>
        <Botao
          variante="secundario"
          icone={<FileDown aria-hidden size={16} />}
          className="self-start"
          onClick={baixarApresentacao}
        >
          PDF em 16:9
        </Botao>
      </Cartao>
    </div>
  )
}
