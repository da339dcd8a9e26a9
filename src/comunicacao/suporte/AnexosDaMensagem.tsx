/*
 * Lists a message's attachments as buttons and opens the one that is clicked. An image gets an
 * address that goes up through `aoVerImagem`, and the parent shows it; another type is fetched and
 * delivered to the device. While one is being opened, `abrindo` holds its path, which gives that
 * button the spinner and disables the whole list.
 */
import { FileText, Image, LoaderCircle } from 'lucide-react'
import { useState } from 'react'
import { entregarArquivo } from '@/data/pdf/entrega'
import { useToast } from '@/data/ui/avisos/toasts'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { AnexoDoSuporte } from '../contratos'
import { abrirAnexoDoSuporte, buscarAnexoDoSuporte } from './anexos'

export interface ImagemAberta {
  nome: string
  /** Solta-o quem a fecha. */
  src: string
}

interface Props {
  pedidoId: string
  anexos: readonly AnexoDoSuporte[]
  aoVerImagem: (imagem: ImagemAberta) => void
}

/**
 * Goes by the start of the type: 'image/png' opens on screen, 'application/pdf' goes to the
 * device.
 */
const ehImagem = ({ tipo }: AnexoDoSuporte): boolean => tipo.startsWith('image/')

/** Uma imagem abre na tela; o resto vai para o aparelho, com o nome que tem. */
export function AnexosDaMensagem({ pedidoId, anexos, aoVerImagem }: Props) {
  const notificar = useToast()
  const [abrindo, setAbrindo] = useState('')

  async function abrir(anexo: AnexoDoSuporte) {
    const { caminho, nome, tipo } = anexo
    setAbrindo(caminho)
    try {
      // The address is awaited before `aoVerImagem` is called, so the parent does not open a
      // window for an image that failed.
      if (ehImagem(anexo)) aoVerImagem({ nome, src: await abrirAnexoDoSuporte(pedidoId, anexo) })
      else await entregarArquivo(await buscarAnexoDoSuporte(pedidoId, anexo), nome, tipo)
    } catch (falha) {
      notificar(`Não abriu o anexo: ${mensagemDeErro(falha)}`, 'error')
    } finally {
      // Runs after a failure too; otherwise the buttons would stay disabled.
      setAbrindo('')
    }
  }
  return (
    <ul className="mt-1 flex flex-col gap-1">
      {anexos.map(anexo => {
        const Icone = abrindo === anexo.caminho ? LoaderCircle : ehImagem(anexo) ? Image : FileText
        return (
          <li key={anexo.caminho}>
            <button
              type="button"
              disabled={abrindo !== ''}
              onClick={() => abrir(anexo)}
              className="alvo flex max-w-full items-center gap-2 rounded-md border border-slate-300 bg-white px-2.5 py-1.5 text-left text-slate-800 transition-colors hover:bg-slate-50"
            >
              <Icone
                aria-hidden
                size={16}
                className={abrindo === anexo.caminho ? 'shrink-0 animate-spin' : 'shrink-0 text-slate-500'}
              />
              <span className="truncate">{anexo.nome}</span>
            </button>
          </li>
        )
      })}
    </ul>
  )
}
