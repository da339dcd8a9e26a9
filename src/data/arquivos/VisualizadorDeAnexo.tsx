/*
 * Opens an attachment in a window and shows it as an image, a framed PDF or a plain notice. The
 * saved address goes through useAnexoProtegido, and the address found passes enderecoSeguro before
 * reaching an image, a frame or a link. Protected files are offered as a download of the bytes
 * already fetched, the others as a link to a new tab. The saved address also serves as key, so
 * changing it starts the window over with fresh state.
 */
import { nuvemAtual } from '@nuvem/cliente/nuvem'
import { Download, ExternalLink, FileText } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { entregarArquivo } from '../pdf/entrega'
import { ErroComTentar } from '../ui/formulario/ErroComTentar'
import { Janela } from '../ui/janelas/Janela'
import { Botao, BotaoDeLink } from '../ui/pagina/Botao'
import { nomeDoAnexo, type TipoDoAnexo, tipoDoAnexo } from './nomes'
import { useAnexoProtegido } from './useAnexoProtegido'

interface Props {
  /**
   * Null, undefined or empty keeps the window closed, so a caller can leave the viewer mounted and
   * drive it through this value.
   */
  url: string | null | undefined
  titulo?: string
  aoFechar: () => void
}

export const VisualizadorDeAnexo = ({ url, ...resto }: Props) =>
  // Cada endereço abre uma janela nova: a falha de um arquivo não fica na tela do seguinte.
  url ? <AnexoAberto key={url} url={url} {...resto} /> : null

function lerEndereco(endereco: string): URL | null {
  try {
    // Relative addresses resolve against the cloud's address, or against the page when that is
    // empty. Text that cannot be parsed throws, and becomes null below.
    return new URL(endereco, nuvemAtual().endereco || location.href)
  } catch {
    return null
  }
}

/**
 * Há registros preenchidos de fora (portais, formulários públicos): só se abre o que é endereço da web, ou bytes que
 * esta página baixou. Vazio para o resto.
 */
export function enderecoSeguro(endereco: string): string {
  // The test runs on the parsed protocol, not on the raw text: the parser trims spaces and
  // lowercases the scheme, so " JavaScript:alert(1)" is seen as "javascript:" and yields an empty
  // string. Returning href ensures that what opens is exactly what was tested.
  const inteiro = lerEndereco(endereco)
  return inteiro && /^(https?|blob):$/.test(inteiro.protocol) ? inteiro.href : ''
}

// O quadro de um site de fora fica em branco: nem ele nem esta página deixam.
const cabeNoQuadro = (src: string) => lerEndereco(src)?.origin === location.origin

interface PropsDoConteudo {
  nome: string
  tipo: TipoDoAnexo
  src: string
  /** O nome do botão do rodapé, quando há. */
  botao: string
}

function Conteudo({ nome, tipo, src, botao }: PropsDoConteudo) {
  // Set by the image's error event. A frame gives no such signal, which is why the PDF branch
  // carries a hint about the button.
  const [falhou, setFalhou] = useState(false)
  // An empty src counts as nothing to show and ends in the notice below, without the suggestion to
  // use the button.
  const mostra = src && !falhou
  if (mostra && tipo === 'imagem')
    return (
      <img
        src={src}
        alt={nome}
        className="mx-auto max-h-[calc(90dvh-12rem)] object-contain"
        onError={() => setFalhou(true)}
      />
    )
  // A blob address carries the origin of the page that created it, so a downloaded PDF passes this
  // test and can be framed. A PDF from another origin falls through to the notice.
  if (mostra && tipo === 'pdf' && cabeNoQuadro(src))
    return (
      <>
        <iframe
          src={src}
          title={nome}
          className="h-[calc(90dvh-12rem)] w-full rounded-md border border-slate-200 bg-slate-100"
        />
        <p className="mt-2 text-xs text-slate-600">No celular, se o PDF não aparecer aqui, toque em “{botao}”.</p>
      </>
    )
  return (
    <div className="flex flex-col items-center gap-1 px-4 py-12 text-center text-slate-600">
      <FileText aria-hidden size={32} className="mb-2 text-slate-400" />
      <p className="max-w-full font-medium break-words text-slate-900">{nome}</p>
      <p>
        {mostra && tipo === 'outro'
          ? 'Este tipo de arquivo não se mostra na tela.'
          : 'Não consegui mostrar o arquivo aqui.'}
        {src && ` Use “${botao}”.`}
      </p>
    </div>
  )
}

function AnexoAberto({ url, titulo, aoFechar }: Props & { url: string }) {
  const { protegido, src: achado, blob, carregando, erro, tentar } = useAnexoProtegido(url)
  const [falhaAoBaixar, setFalhaAoBaixar] = useState('')
  // Name and type come from the saved address, because a blob address carries no file name.
  const nome = nomeDoAnexo(url)
  const src = enderecoSeguro(achado)
  // The texts in the body quote this label, so it has to match the button the footer shows in each
  // case.
  const botao = protegido ? 'Baixar' : 'Abrir em nova aba'

  async function baixar(arquivo: Blob) {
    // Drops the previous failure before a new attempt, so an old message does not outlive a
    // download that works.
    setFalhaAoBaixar('')
    try {
      await entregarArquivo(arquivo, nome, arquivo.type)
    } catch (falha) {
      const motivo = (falha instanceof Error && falha.message) || 'tente de novo'
      setFalhaAoBaixar(`Não consegui baixar: ${motivo}.`)
    }
  }

  let corpo: ReactNode
  if (carregando) corpo = <p className="animate-esperar py-12 text-center text-slate-600">Abrindo o documento…</p>
  else if (erro) corpo = <ErroComTentar mensagem={erro} aoTentar={tentar} />
  else corpo = <Conteudo nome={nome} tipo={tipoDoAnexo(url)} src={src} botao={botao} />

  return (
    <Janela
      open
      size="xl"
      title={titulo || nome}
      tituloEmUmaLinha
      aoFechar={aoFechar}
      footer={
        <>
          {falhaAoBaixar ? (
            <p role="alert" className="min-w-0 flex-1 break-words text-red-700">
              {falhaAoBaixar}
            </p>
          ) : (
            <p className="min-w-0 flex-1 truncate text-slate-600">{nome}</p>
          )}
          {blob && (
            <Botao icone={<Download aria-hidden size={16} />} onClick={() => baixar(blob)}>
              Baixar
            </Botao>
          )}
          {!protegido && src && (
            <BotaoDeLink href={src} icone={<ExternalLink aria-hidden size={16} />}>
              Abrir em nova aba
            </BotaoDeLink>
          )}
        </>
      }
    >
      {corpo}
    </Janela>
  )
}
