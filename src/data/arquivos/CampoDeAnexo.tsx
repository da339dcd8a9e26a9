/*
 * Form field for one attachment that holds the choice without uploading it. The parent owns the
 * chosen file: picking or removing calls aoEscolher, and the row changes when the value comes back
 * as arquivoNovo. A new file takes precedence over the saved address, and that over the empty
 * dashed button. The hidden input is rendered in all three states, so the same ref serves both
 * "Trocar" and the empty button.
 */
import { FileText, Image, Paperclip, X } from 'lucide-react'
import { type ReactNode, useRef, useState } from 'react'
import { Botao, BotaoIcone } from '../ui/pagina/Botao'
import { nomeDoAnexo, tipoDoAnexo } from './nomes'
import { SeletorDeArquivo } from './SeletorDeArquivo'
import { VisualizadorDeAnexo } from './VisualizadorDeAnexo'

interface Props {
  urlAtual?: string | null
  /** Escolhido e ainda não enviado: vai quando a pessoa gravar o formulário. */
  arquivoNovo?: File | null
  /**
   * Null withdraws the pending file and nothing else: with urlAtual present, the field goes back
   * to showing the saved attachment.
   */
  aoEscolher: (arquivo: File | null) => void
  accept?: string
  textoVazio?: string
}

interface PropsDaLinha {
  nome: string
  apoio: string
  acoes: ReactNode
}

const Linha = ({ nome, apoio, acoes }: PropsDaLinha) => {
  // The icon follows the name's type, not the content; whatever is not classed as an image gets
  // the document icon.
  const Icone = tipoDoAnexo(nome) === 'imagem' ? Image : FileText
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-2 rounded-md border border-slate-300 bg-white px-3 py-2">
      <Icone aria-hidden size={20} className="shrink-0 text-slate-500" />
      <div className="min-w-40 flex-1">
        <p className="truncate font-medium" title={nome}>
          {nome}
        </p>
        <p className="text-xs text-slate-600">{apoio}</p>
      </div>
      <div className="flex items-center gap-2">{acoes}</div>
    </div>
  )
}

export function CampoDeAnexo({
  urlAtual,
  arquivoNovo,
  aoEscolher,
  accept = 'application/pdf,image/*',
  textoVazio = 'Anexar o documento (PDF ou foto)',
}: Props) {
  const seletor = useRef<HTMLInputElement>(null)
  // Refers to the saved attachment. The pending file has no "Ver" button, since the viewer works
  // from an address and that file has none yet.
  const [vendo, setVendo] = useState(false)
  // The input is hidden, so the visible buttons open the device's dialog by clicking it through
  // the ref.
  const escolher = () => seletor.current?.click()

  return (
    <div>
      <SeletorDeArquivo ref={seletor} accept={accept} aoEscolher={([arquivo]) => aoEscolher(arquivo)} />
      {arquivoNovo ? (
        <Linha
          nome={arquivoNovo.name}
          apoio={`Vai ser anexado quando você gravar${urlAtual ? ' — e substitui o anexo atual' : ''}.`}
          acoes={
            <BotaoIcone title="Não anexar este arquivo" onClick={() => aoEscolher(null)}>
              <X aria-hidden size={18} />
            </BotaoIcone>
          }
        />
      ) : urlAtual ? (
        <Linha
          nome={nomeDoAnexo(urlAtual)}
          apoio="Anexado."
          acoes={
            <>
              <Botao variante="escritorio" onClick={() => setVendo(true)}>
                Ver
              </Botao>
              <Botao variante="escritorio" onClick={escolher}>
                Trocar
              </Botao>
            </>
          }
        />
      ) : (
        <button
          type="button"
          onClick={escolher}
          className="alvo flex w-full items-center justify-center gap-2 rounded-md border border-dashed border-slate-400 px-3 py-3 text-slate-700 transition-colors hover:border-marca-500 hover:bg-marca-50 hover:text-marca-800"
        >
          <Paperclip aria-hidden size={16} />
          {textoVazio}
        </button>
      )}
      {vendo && <VisualizadorDeAnexo url={urlAtual} aoFechar={() => setVendo(false)} />}
    </div>
  )
}
