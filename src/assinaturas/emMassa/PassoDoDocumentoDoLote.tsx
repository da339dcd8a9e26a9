/*
 * Collects what the documents of a batch share: a model or a PDF, the title and other draft data,
 * values for the free fields, the message, the deadline and the reminder. Choosing a model hides
 * the PDF picker. A picked file is checked, has its text read for placing signatures, and reaches
 * lote through usarPdf only if the check succeeds. Draft edits go through mudarRascunho and free
 * field values through lote.mudar; the only local state is the progress and error of reading the
 * file.
 */
import { useRef, useState } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { quantidadeComNome } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { posicionarCampos, resumoDoPosicionamento } from '../campos/posicionarCampos'
import { textoDasPaginas } from '../campos/textoDasPaginas'
import { tamanhoMaximoDaMensagem } from '../envelope/constantes'
import { AVISO_DE_PDF_ASSINADO } from '../envelope/pdf'
import { CampoLembreteAutomatico, CampoPrazoEmDias } from '../enviar/AssinaturaDaEmpresa'
import { lerPdfEscolhido } from '../enviar/lerPdf'
import { PassoDoDocumento } from '../enviar/PassoDoDocumento'
import { entreChaves, nomeDoCampoLivre } from '../modelos/camposDaFicha'
import type { ModeloDeAssinatura } from '../tipos'
import type { PdfDoLote } from './documentoDoLote'
import type { Lote } from './useLote'

/**
 * Counted in characters of the file name; a name of 200 keeps its first 160.
 */
const MAXIMO_DO_NOME = 160

/**
 * A file refused by lerPdfEscolhido comes back as an object with erro instead of an exception, so
 * callers must test for that key before using the result as a PDF.
 */
async function lerPdfDoLote(arquivo: File): Promise<PdfDoLote | { erro: string }> {
  const escolhido = await lerPdfEscolhido(arquivo)
  if ('erro' in escolhido) return escolhido
  // Failing to read the text does not refuse the file. The page text only helps to find where to
  // sign, so an empty list is used instead and the signature goes to free space or to the record
  // page.
  const texto = await textoDasPaginas(escolhido.bytes).catch(erro => {
    console.warn('[assinaturas] não consegui ler o texto do PDF para achar os lugares de assinatura', erro)
    return []
  })
  // nome comes after the spread so that the shortened file name wins over a nome that escolhido
  // might carry.
  return { ...escolhido, nome: arquivo.name.slice(0, MAXIMO_DO_NOME), texto }
}

/** Onde cada um vai assinar num PDF que serve a todos; quem assina ainda não se sabe, e vale por todos um só. */
const comoSeAssina = ({ texto }: PdfDoLote): string =>
  resumoDoPosicionamento(posicionarCampos(texto, 'd', [{ id: 'p', nome: '' }], [], () => 'c'))

/**
 * Keeps the reading state and the error apart from the chosen PDF: while a replacement is being
 * read, or after it is refused, the previous pdf is still the one in lote.
 */
function EscolhaDoPdf({ pdf, usarPdf }: Pick<Lote, 'pdf' | 'usarPdf'>) {
  // Lets the visible button open the file dialog by clicking the input for the user.
  const seletor = useRef<HTMLInputElement>(null)
  const [lendo, setLendo] = useState(false)
  const [erro, setErro] = useState('')
  async function escolher(arquivo: File) {
    // The old error is cleared before reading, so a message about the previous file does not stay
    // beside the new attempt. While lendo is true the button is disabled, which keeps a second
    // choice from being started there.
    setErro('')
    setLendo(true)
    const lido = await lerPdfDoLote(arquivo)
    setLendo(false)
    // usarPdf runs only on success; on error the PDF chosen before is left alone.
    if ('erro' in lido) setErro(lido.erro)
    else usarPdf(lido)
  }
  return (
    <div className="flex flex-col items-start gap-2">
      <SeletorDeArquivo
        ref={seletor}
        accept=".pdf,application/pdf"
        aria-label="PDF do envio em massa"
        aoEscolher={([arquivo]) => void escolher(arquivo)}
      />
      <Botao variante="secundario" disabled={lendo} onClick={() => seletor.current?.click()}>
        {lendo ? 'Conferindo…' : pdf ? 'Trocar o PDF' : 'Escolher um PDF'}
      </Botao>
      {pdf && (
        <NotaDoFormulario>
          <b>{pdf.nome}</b> · {quantidadeComNome(pdf.paginas, 'página', 'páginas')}. {comoSeAssina(pdf)}
        </NotaDoFormulario>
      )}
      {pdf?.jaAssinado && <NotaDoFormulario tom="atencao">{AVISO_DE_PDF_ASSINADO}</NotaDoFormulario>}
      {erro && <Aviso papel="alert">{erro}</Aviso>}
    </div>
  )
}

interface Props {
  lote: Lote
  modelos: readonly ModeloDeAssinatura[]
}

export function PassoDoDocumentoDoLote({ lote, modelos }: Props) {
  // livresDoTexto says which free fields to show, and livres holds what was typed for them. Each
  // edit copies livres and replaces one key: with { cidade: 'Niterói' }, typing 10 in valor gives
  // { cidade: 'Niterói', valor: '10' }. A field without a value is shown as empty text, which
  // keeps the input controlled.
  const { modelo, pdf, rascunho, mudarRascunho, livres, livresDoTexto } = lote
  // lembrete may be missing from the draft; the field then shows zeros, and nothing is written to
  // the draft until the user changes it.
  const { mensagem, prazoDias, lembrete } = rascunho
  return (
    <>
      <div className="flex flex-wrap items-end gap-x-4 gap-y-3">
        <CampoForm label="Modelo" className="w-full max-w-md">
          <Selecao
            ordenar
            vazio={modelos.length ? '— escolha o modelo —' : 'Nenhum modelo ainda'}
            semOpcoes="Crie o primeiro em Modelos das assinaturas, ou use um PDF."
            value={modelo?.id ?? ''}
            opcoes={modelos}
            aoEscolher={lote.usarModelo}
          />
        </CampoForm>
        {!modelo && <EscolhaDoPdf pdf={pdf} usarPdf={lote.usarPdf} />}
      </div>
      <NotaDoFormulario>
        No título também valem os dados de cada pessoa, como <code>{entreChaves('nome')}</code>.
      </NotaDoFormulario>
      <PassoDoDocumento
        rascunho={rascunho}
        mudar={mudarRascunho}
        pastasDosModelos={modelos.flatMap(({ pasta }) => pasta || [])}
      />
      {livresDoTexto.length > 0 && (
        <section aria-label="O que o cadastro não sabe" className="flex flex-col gap-3">
          <NotaDoFormulario>
            Preencha o que for igual para todos. O que muda de pessoa para pessoa vem na planilha, numa coluna com este
            nome.
          </NotaDoFormulario>
          <GradeDoFormulario>
            {livresDoTexto.map(campo => (
              <CampoForm key={campo} label={nomeDoCampoLivre(campo)}>
                <CampoTexto
                  value={livres[campo] ?? ''}
                  aoMudar={valor => lote.mudar({ livres: { ...livres, [campo]: valor } })}
                />
              </CampoForm>
            ))}
          </GradeDoFormulario>
        </section>
      )}
      <div className="grid gap-5 lg:grid-cols-2">
        <CampoForm label="Mensagem para quem vai assinar" hint={`(${mensagem.length}/${tamanhoMaximoDaMensagem})`}>
          <CaixaDeTexto
            rows={4}
            maxLength={tamanhoMaximoDaMensagem}
            value={mensagem}
            aoMudar={nova => mudarRascunho({ mensagem: nova })}
          />
        </CampoForm>
        <div className="flex flex-col gap-4">
          <CampoPrazoEmDias dias={prazoDias} aoMudar={dias => mudarRascunho({ prazoDias: dias })} />
          <CampoLembreteAutomatico
            lembrete={lembrete ?? { vezesPorDia: 0, porDias: 0 }}
            aoMudar={novo => mudarRascunho({ lembrete: novo })}
          />
        </div>
      </div>
    </>
  )
}
