/*
 * Asks the server for an invoice with the three values from the route, and shows a skeleton or the
 * error until it arrives. Then it renders the balance, the Pix payment, the items and the totals.
 * The PDF is requested only on a click, through the same server function with another `acao`; a
 * failure there adds a warning and leaves the invoice on screen.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { Check, Copy, Download } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useParams } from 'react-router'
import { copiarTexto } from '@/data/aparelho/copiar'
import { diaBr } from '@/data/calendario/textos'
import { CodigoQr } from '@/data/qr/CodigoQr'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { PaginaDoLink } from '@/data/ui/pagina/PaginaDoLink'
import { mensagemDoLink } from '@/sessao/erros/frases'
import type { FaturaNaPagina } from './faturaNaPagina'

/**
 * Only a type is imported, so the server's code doesn't enter the browser bundle. The 60-second
 * limit covers both uses, 'ver' and 'pdf'.
 */
const faturaEventoPublica = noServidor<typeof import('./servidor/faturaEventoPublica.funcao')>('faturaEventoPublica', {
  prazoMs: 60_000,
})

const ESPERA_DO_ENDERECO_MS = 10_000
const COPIADO_POR_MS = 3_000

/**
 * Takes `unknown` so that a missing or non-numeric amount shows a dash instead of a broken value;
 * 0 is still formatted as money.
 */
const dinheiro = (centavos: unknown): string =>
  typeof centavos === 'number' && Number.isFinite(centavos) ? formatarCentavos(centavos) : '—'

function baixarPdf({ pdfBase64, nomeArquivo }: { pdfBase64: string; nomeArquivo?: string }): void {
  // `atob` gives a string with one character per byte, so each character code (0 to 255) goes
  // straight into the array.
  const bytes = Uint8Array.from(atob(pdfBase64), c => c.charCodeAt(0))
  const endereco = URL.createObjectURL(new Blob([bytes], { type: 'application/pdf' }))
  Object.assign(document.createElement('a'), { href: endereco, download: nomeArquivo || 'Fatura.pdf' }).click()
  // The click only starts the download: releasing the address at once could cut it off, and not
  // releasing it would keep the PDF in memory while the page is open.
  setTimeout(() => URL.revokeObjectURL(endereco), ESPERA_DO_ENDERECO_MS)
}

function PagarComPix({ pix }: { pix: string }) {
  const [copiado, setCopiado] = useState(false)
  async function copiar() {
    // If the copy fails the button doesn't change, so 'Código copiado' follows only a reported
    // success. The code is also written out beside it, to be copied by hand.
    if (!(await copiarTexto(pix))) return
    setCopiado(true)
    setTimeout(() => setCopiado(false), COPIADO_POR_MS)
  }
  return (
    <section className="flex flex-col gap-3 sm:flex-row sm:items-center">
      <CodigoQr texto={pix} rotulo="QR Code do Pix" tamanho={168} />
      <div className="flex min-w-0 flex-col gap-2">
        <h2 className="font-semibold">Pague com Pix</h2>
        <p className="text-sm break-all text-slate-600">{pix}</p>
        <Botao
          className="self-start"
          icone={copiado ? <Check aria-hidden size={16} /> : <Copy aria-hidden size={16} />}
          onClick={() => void copiar()}
        >
          {copiado ? 'Código copiado' : 'Copiar o código'}
        </Botao>
      </div>
    </section>
  )
}

export function FaturaEventoPage() {
  const { orgId = '', faturaId = '', token = '' } = useParams()
  const [fatura, setFatura] = useState<FaturaNaPagina | null>(null)
  const [erro, setErro] = useState('')
  const [baixando, setBaixando] = useState(false)
  useEffect(() => {
    // The `in` test narrows the reply, which has another shape for 'pdf'. A change in any of the
    // three route values asks again.
    faturaEventoPublica({ orgId, faturaId, token, acao: 'ver' }).then(
      resposta => 'numero' in resposta && setFatura(resposta),
      falha => setErro(mensagemDoLink(falha)),
    )
  }, [orgId, faturaId, token])

  async function baixar() {
    setBaixando(true)
    // A new attempt clears the old warning, and `finally` frees the button whether or not the PDF
    // came.
    setErro('')
    try {
      const resposta = await faturaEventoPublica({ orgId, faturaId, token, acao: 'pdf' })
      if ('pdfBase64' in resposta) baixarPdf(resposta)
    } catch (falha) {
      setErro(mensagemDoLink(falha, 'Não consegui montar o PDF agora.'))
    } finally {
      setBaixando(false)
    }
  }

  // Before the invoice arrives `erro` can only come from loading it, so it takes the page's place;
  // later errors appear above the download button.
  if (!fatura)
    return (
      <PaginaDoLink titulo="Fatura">
        {erro ? <Aviso gravidade="impede">{erro}</Aviso> : <Esqueleto linhas={5} altura="h-10" />}
      </PaginaDoLink>
    )
  // `saldoCentavos`, at the top, comes ready from the server and isn't computed here. In the
  // totals list, discounts and amounts received are negated and rows worth zero are left out:
  // `totalCentavos` 100000 with `recebidoCentavos` 40000 and nothing else gives two rows, 100000
  // and -40000. An undefined amount becomes NaN when negated, and its row is dropped too.
  const { numero, empresa, clienteNome, dataVencimento, status, itens, pix, saldoCentavos, comoPagar } = fatura
  // `pix` is shown whenever the server sends it, while `comoPagar` and the due date also need the
  // status 'emitida'.
  return (
    <PaginaDoLink marca={{ nome: empresa }} titulo={`Fatura ${numero}`} apoio={clienteNome}>
      <div className="flex flex-wrap items-center gap-x-6 gap-y-2">
        <p className="text-2xl font-semibold">{dinheiro(saldoCentavos)}</p>
        {status === 'emitida' && <p className="text-sm text-slate-600">Vence em {diaBr(dataVencimento)}</p>}
        {status === 'paga' && <Selo tom="ok">Paga</Selo>}
        {status === 'cancelada' && <Selo tom="grave">Cancelada</Selo>}
      </div>
      {pix && <PagarComPix pix={pix} />}
      {comoPagar && status === 'emitida' && <p className="text-sm whitespace-pre-line">{comoPagar}</p>}
      <ul className="divide-y divide-slate-200 border-y border-slate-200 text-sm">
        {itens.map(item => (
          <li key={`${item.eventoId} ${item.descricao}`} className="flex justify-between gap-4 py-2">
            <span>
              {diaBr(item.data)} · {item.eventoNome}
              <br />
              <span className="text-slate-600">
                {item.quantidade} × {item.descricao}
              </span>
            </span>
            <span className="shrink-0 tabular-nums">{dinheiro(item.totalCentavos)}</span>
          </li>
        ))}
        {[
          ['Desconto', -fatura.descontoCentavos] as const,
          ['Acréscimo', fatura.acrescimoCentavos] as const,
          ['Total', fatura.totalCentavos] as const,
          ['Já recebido', -fatura.recebidoCentavos] as const,
          ['Desconto no pagamento', -fatura.descontoNoPagamentoCentavos] as const,
        ].map(
          ([rotulo, centavos]) =>
            !!centavos && (
              <li key={rotulo} className="flex justify-between gap-4 py-2 font-medium">
                <span>{rotulo}</span>
                <span className="shrink-0 tabular-nums">{dinheiro(centavos)}</span>
              </li>
            ),
        )}
      </ul>
      {fatura.observacao && <p className="text-sm whitespace-pre-line">{fatura.observacao}</p>}
      {erro && (
        <Aviso gravidade="impede" papel="alert">
          {erro}
        </Aviso>
      )}
      <Botao
        variante="secundario"
        className="self-start"
        disabled={baixando}
        icone={<Download aria-hidden size={16} />}
        onClick={() => void baixar()}
      >
        {baixando ? 'Montando o PDF…' : 'Baixar em PDF'}
      </Botao>
    </PaginaDoLink>
  )
}
