/*
 * Lets the user pick or drop PDFs and lists those already in the draft with their upload state.
 * Both ways in go through the same adicionar, which ignores files while the list is full or a
 * reading is under way. Reading, refusing and uploading belong to the parent, which passes back
 * arquivos, recusados and lendo. The only state kept here is whether something is being dragged
 * over the box.
 */
import { FileText, FileUp } from 'lucide-react'
import { type DragEvent, useRef, useState } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { tamanhoEmTexto } from '@/data/arquivos/tamanho'
import { quantidadeComNome } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { BotaoRemover } from '@/data/ui/formulario/linhas'
import { Botao } from '@/data/ui/pagina/Botao'
import { maximoDeArquivosPorEnvio, tamanhoMaximoPorArquivo } from '../envelope/constantes'
import { AVISO_DE_PDF_ASSINADO } from '../envelope/pdf'
import type { ArquivoDoRascunho } from './rascunho'

/**
 * The empty erro text is never shown, because a row in that state draws the retry button in place
 * of the label.
 */
const ESTADOS = { enviando: 'subindo…', pronto: 'pronto', erro: '' }

/**
 * A duplicated file states its origin instead of pages and size. For the others, sizes under 1,024
 * bytes are raised to 1,024, so a 300-byte file is described as one of 1,024.
 */
const descricao = ({ origem, paginas, tamanho }: ArquivoDoRascunho): string =>
  origem === 'duplicado'
    ? 'copiado do documento original'
    : `${quantidadeComNome(paginas, 'página', 'páginas')} · ${tamanhoEmTexto(Math.max(tamanho, 1_024))}`

interface PropsDaLinha {
  arquivo: ArquivoDoRascunho
  aoRemover: (arquivo: ArquivoDoRascunho) => void
  aoTentarDeNovo: (arquivo: ArquivoDoRascunho) => void
}

/**
 * The remove button is disabled while the file is uploading. Retry is offered only in the erro
 * state, and the error text depends on arquivo.erro alone, apart from the state.
 */
const LinhaDoArquivo = ({ arquivo, aoRemover, aoTentarDeNovo }: PropsDaLinha) => (
  <li className="flex flex-wrap items-center gap-x-3 gap-y-1 px-3 py-2 text-sm">
    <FileText aria-hidden size={18} className="shrink-0 text-slate-500" />
    <div className="min-w-0 flex-1 basis-40">
      <p className="truncate font-medium text-slate-900" title={arquivo.nome}>
        {arquivo.nome}
      </p>
      <p className="text-xs text-slate-600">{descricao(arquivo)}</p>
      {arquivo.jaAssinado && <p className="text-xs text-amber-800">{AVISO_DE_PDF_ASSINADO}</p>}
      {arquivo.erro && (
        <p role="alert" className="text-xs text-red-700">
          {arquivo.erro}
        </p>
      )}
    </div>
    {arquivo.estado === 'erro' ? (
      <Botao variante="escritorio" onClick={() => aoTentarDeNovo(arquivo)}>
        Tentar de novo
      </Botao>
    ) : (
      <span role="status" className="text-xs text-slate-600">
        {ESTADOS[arquivo.estado]}
      </span>
    )}
    <BotaoRemover
      rotulo="Tirar"
      aria-label={`Tirar ${arquivo.nome}`}
      disabled={arquivo.estado === 'enviando'}
      onClick={() => aoRemover(arquivo)}
    />
  </li>
)

/**
 * Takes the row callbacks from PropsDaLinha, so that aoRemover and aoTentarDeNovo are declared
 * once and can be passed straight on to each row.
 */
interface Props extends Omit<PropsDaLinha, 'arquivo'> {
  arquivos: readonly ArquivoDoRascunho[]
  recusados: readonly string[]
  lendo: boolean
  aoAdicionar: (arquivos: readonly File[]) => void
}

/**
 * The rest object daLinha carries exactly the row callbacks; a new prop that isn't for the rows
 * must be named in this list, or it will be spread into them. Refusals use their index as key
 * because two of them may have the same text.
 */
export function PassoDosArquivos({ arquivos, recusados, lendo, aoAdicionar, ...daLinha }: Props) {
  // Lets the visible button open the file picker by clicking its input.
  const seletor = useRef<HTMLInputElement>(null)
  const [porCima, setPorCima] = useState(false)
  const cheio = arquivos.length >= maximoDeArquivosPorEnvio
  // The button is disabled in these cases, but a drop doesn't pass through the button, so the
  // check has to be made here too. It only asks whether the list is already full: a selection that
  // would go past the maximum is handed over whole to aoAdicionar.
  const adicionar = (escolhidos: readonly File[]) => {
    if (!cheio && !lendo) aoAdicionar(escolhidos)
  }
  function soltar(evento: DragEvent) {
    // Without this the browser would handle the drop itself, usually by opening the file in place
    // of the page.
    evento.preventDefault()
    // A drop doesn't fire dragleave, so the highlight has to be cleared here.
    setPorCima(false)
    // The FileList is turned into a real array, as aoAdicionar expects.
    adicionar([...evento.dataTransfer.files])
  }
  return (
    <div className="flex flex-col gap-3">
      {/* biome-ignore lint/a11y/noStaticElementInteractions: quem não arrasta escolhe pelo botão. */}
      <div
        onDragOver={evento => {
          // An element accepts a drop only if dragover is cancelled; without this line soltar
          // would never run.
          evento.preventDefault()
          setPorCima(true)
        }}
        onDragLeave={() => setPorCima(false)}
        onDrop={soltar}
        className={juntarClasses(
          'flex flex-col items-center gap-1 rounded-lg border border-dashed px-4 py-6 text-center',
          porCima ? 'border-marca-600 bg-marca-50' : 'border-slate-400',
        )}
      >
        <FileUp aria-hidden size={26} className="text-marca-700" />
        <p className="font-medium text-slate-900">Arraste os PDFs para cá</p>
        <p className="mb-2 text-sm text-slate-600">
          {`até ${maximoDeArquivosPorEnvio} arquivos, ${tamanhoMaximoPorArquivo / 1_048_576} MB cada · por ora, só PDF`}
        </p>
        <SeletorDeArquivo
          ref={seletor}
          multiple
          accept=".pdf,application/pdf"
          aria-label="Arquivos do documento"
          aoEscolher={adicionar}
        />
        <Botao variante="secundario" disabled={cheio || lendo} onClick={() => seletor.current?.click()}>
          {lendo ? 'Conferindo…' : 'Escolher arquivos'}
        </Botao>
      </div>
      {recusados.length > 0 && (
        <Aviso papel="alert">
          <ul>
            {recusados.map((recusa, i) => (
              <li key={i}>{recusa}</li>
            ))}
          </ul>
        </Aviso>
      )}
      {arquivos.length > 0 && (
        <ul
          aria-label="Arquivos deste envio"
          className="divide-y divide-slate-200 rounded-lg border border-slate-200 bg-white"
        >
          {arquivos.map(arquivo => (
            <LinhaDoArquivo key={arquivo.id} arquivo={arquivo} {...daLinha} />
          ))}
        </ul>
      )}
    </div>
  )
}
