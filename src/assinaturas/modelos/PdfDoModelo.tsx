/*
 * Lets the user choose, replace and mark up the PDF behind a signature model. A chosen file is
 * read and checked first, then turned into a new PDF record; the form receives that record with an
 * empty field list, and the parent receives the bytes through aoEscolher. Those bytes come back as
 * pdfNovo and take precedence over the stored copy, which is downloaded just when there is no new
 * one. The field editor speaks of signers and the model of roles, so fields are translated on the
 * way in and on the way out.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { quantidadeComNome } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { GrupoForm } from '@/data/ui/formulario/CampoForm'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { EditorDeCampos } from '../campos/EditorDeCampos'
import { baixarArquivoDeAssinatura } from '../cliente'
import { lerPdfEscolhido } from '../enviar/lerPdf'
import { pessoasParaPosicionar } from '../enviar/modeloNoEnvio'
import type { CampoDeAssinatura, ModeloDeAssinatura } from '../tipos'
import type { PartesDoEditor } from './EditorDoModelo'
import { type PdfNovo, pdfDeModeloNovo } from './pdfDeModeloNovo'

/**
 * Also compared by identity of text when the notice is drawn: this message shows just while
 * pdfNovo exists, whereas a reading error shows regardless.
 */
const TROCADO = 'O PDF foi trocado: os campos posicionados no anterior saíram — posicione de novo.'

/** O documento só existe no envio: até lá, todos os campos são de um só. */
const DOCUMENTO = 'modelo'

/**
 * The role id stands in for a signer id, since a model has no real signers yet: { papelId: 'p1',
 * pagina: 2 } reaches the editor with signatarioId 'p1' and documentoId 'modelo'.
 */
const doPapel = ({ papelId, ...campo }: ModeloDeAssinatura['campos'][number]): CampoDeAssinatura => ({
  ...campo,
  signatarioId: papelId,
  documentoId: DOCUMENTO,
})

const doModelo = ({ signatarioId, ...campo }: CampoDeAssinatura): ModeloDeAssinatura['campos'][number] => ({
  ...campo,
  papelId: signatarioId,
})

/** Os bytes do PDF que já está guardado. */
function usePdfGuardado(caminho: string | undefined) {
  // The path is kept beside its result so that a result can be matched to the path being asked for
  // now.
  const [lido, setLido] = useState<{ caminho: string; bytes?: ArrayBuffer; erro?: string } | null>(null)
  const guardar = useEffectEvent(setLido)
  useEffect(() => {
    if (!caminho) return
    // Turns false when the path changes or the component unmounts, so a slow download for an
    // earlier path cannot overwrite the state of a later one.
    let valendo = true
    baixarArquivoDeAssinatura(caminho).then(
      bytes => valendo && guardar({ caminho, bytes }),
      erro => valendo && guardar({ caminho, erro: mensagemDeErro(erro, 'abrir o PDF do modelo') }),
    )
    return () => {
      valendo = false
    }
  }, [caminho])
  // Right after a path change, lido still holds the previous file; returning null then makes the
  // caller show the loading state, not the wrong PDF.
  return lido?.caminho === caminho ? lido : null
}

interface Props extends PartesDoEditor {
  pdfNovo: PdfNovo | null
  aoEscolher: (pdf: PdfNovo) => void
}

export function PdfDoModelo({ form, mudar, erros, pdfNovo, aoEscolher }: Props) {
  const { orgId } = useAuth()
  const seletor = useRef<HTMLInputElement>(null)
  const [lendo, setLendo] = useState(false)
  const [aviso, setAviso] = useState('')
  const { nome, pdf, campos, papeis } = form
  // With a new PDF in hand the path is undefined, which skips the download.
  const guardado = usePdfGuardado(pdfNovo ? undefined : pdf?.caminho)
  const bytes = pdfNovo?.bytes ?? guardado?.bytes
  const pessoas = pessoasParaPosicionar(
    papeis.map(({ id, rotulo, papel }) => ({ id, nome: rotulo, papel, papelDoModelo: id })),
    form,
  )

  async function escolherPdfDoModelo(arquivo: File) {
    if (!orgId || lendo) return
    setLendo(true)
    const escolhido = await lerPdfEscolhido(arquivo)
    setLendo(false)
    if ('erro' in escolhido) {
      setAviso(escolhido.erro)
      return
    }
    const novo = await pdfDeModeloNovo(orgId, escolhido.bytes, escolhido.paginas)
    // campos is still the list from before the swap, so the notice appears just when placed fields
    // are being lost.
    setAviso(campos.length ? TROCADO : '')
    // Fields hold positions in the old pages, so they go together with the old PDF. The name is
    // filled from the file only if blank: "Contrato.PDF" gives "Contrato", cut at 120 characters.
    mudar({
      pdf: novo.pdf,
      campos: [],
      ...(!nome.trim() && { nome: arquivo.name.replace(/\.pdf$/i, '').slice(0, 120) }),
    })
    aoEscolher(novo)
  }

  return (
    <GrupoForm label="PDF do modelo" required error={erros.pdf}>
      <div className="flex flex-col gap-3">
        <div className="flex flex-wrap items-center gap-3 text-sm text-slate-600">
          <SeletorDeArquivo
            ref={seletor}
            accept=".pdf,application/pdf"
            aria-label="PDF do modelo"
            aoEscolher={([arquivo]) => void escolherPdfDoModelo(arquivo)}
          />
          <Botao variante="secundario" disabled={lendo} onClick={() => seletor.current?.click()}>
            {lendo ? 'Conferindo…' : pdf ? 'Trocar o PDF' : 'Escolher o PDF'}
          </Botao>
          {pdf && quantidadeComNome(pdf.paginas, 'página', 'páginas')}
        </div>
        {aviso && (pdfNovo || aviso !== TROCADO) && <Aviso papel="alert">{aviso}</Aviso>}
        {guardado?.erro && (
          <Aviso gravidade="impede" papel="alert">
            {guardado.erro}
          </Aviso>
        )}
        {pdf && !bytes && !guardado?.erro && <Esqueleto linhas={2} altura="h-40" />}
        {bytes && (
          <EditorDeCampos
            key={pdf?.caminho}
            dados={bytes}
            documentoId={DOCUMENTO}
            pessoas={pessoas}
            campos={campos.map(doPapel)}
            aoMudar={novos => mudar({ campos: novos.map(doModelo) })}
          />
        )}
      </div>
    </GrupoForm>
  )
}
