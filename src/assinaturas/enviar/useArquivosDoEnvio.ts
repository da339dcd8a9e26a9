/*
 * Keeps the PDFs of a draft in step with storage: new picks are read, added to the draft and
 * uploaded in the background, while files already stored are downloaded when the hook mounts. The
 * draft belongs to the caller, so progress is written back through mudar, matched by file id. Each
 * file carries its own estado and erro, so one failure does not stop the others.
 */
import { type Dispatch, type SetStateAction, useEffect, useEffectEvent, useState } from 'react'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { baixarArquivoDeAssinatura, clienteDeAssinaturas } from '../cliente'
import { problemaDoPdf } from '../envelope/pdf'
import { caminhoDoRascunho, novoIdLocal } from '../envelope/pedido'
import { lerPdf, lerPdfEscolhido } from './lerPdf'
import { type ArquivoDoRascunho, type RascunhoDoEnvio, tituloDoArquivo } from './rascunho'

const MAXIMO_DO_NOME = 160

export const comoPdf = (bytes: Uint8Array): Blob => new Blob([new Uint8Array(bytes)], { type: 'application/pdf' })

interface Opcoes {
  rascunho: RascunhoDoEnvio
  mudar: Dispatch<SetStateAction<RascunhoDoEnvio>>
  tituloEditado: boolean
}

/** Os PDFs de um envio: conferidos ao escolher, sobem logo, e quem envia segue montando o resto. */
export function useArquivosDoEnvio({ rascunho, mudar, tituloEditado }: Opcoes) {
  const { orgId, uid } = useAuth()
  const [recusados, setRecusados] = useState<string[]>([])
  const [lendo, setLendo] = useState(false)

  // Goes through the functional form of mudar because transfers finish at different times and a
  // captured draft would be stale. If the file was removed meanwhile, no id matches and no file
  // changes.
  function mudarArquivo(id: string, mudanca: Partial<ArquivoDoRascunho>) {
    const comMudanca = (arquivos: ArquivoDoRascunho[]) =>
      arquivos.map(arquivo => (arquivo.id === id ? { ...arquivo, ...mudanca } : arquivo))
    // O que se pôs de lado continua a subir.
    mudar(({ deLado, ...atual }) => ({
      ...atual,
      arquivos: comMudanca(atual.arquivos),
      ...(deLado && { deLado: { ...deLado, arquivos: comMudanca(deLado.arquivos) } }),
    }))
  }

  // Failures end up in the file's erro instead of rejecting, which is why callers can start this
  // with void.
  async function subir({ id, caminho, bytes }: ArquivoDoRascunho) {
    mudarArquivo(id, { estado: 'enviando', erro: null })
    try {
      if (bytes) await clienteDeAssinaturas.subirRascunho(caminho, comoPdf(bytes))
      mudarArquivo(id, { estado: 'pronto' })
    } catch (erro) {
      mudarArquivo(id, { estado: 'erro', erro: mensagemDeErro(erro, 'enviar o arquivo') })
    }
  }

  /** O que já está guardado, de um documento copiado ou de um modelo: faltam os bytes, para se porem os campos. */
  async function trazer({ id, caminho, nome }: ArquivoDoRascunho) {
    mudarArquivo(id, { estado: 'enviando', erro: null })
    try {
      const bytes = new Uint8Array(await baixarArquivoDeAssinatura(caminho))
      const lido = await lerPdf(bytes)
      const problema = problemaDoPdf(nome, lido)
      // Thrown inside the try so that a PDF refused by the check ends in the same 'erro' state as
      // a failed download.
      if (problema) throw new Error(problema)
      const { paginas, jaAssinado } = lido
      mudarArquivo(id, { estado: 'pronto', bytes, tamanho: bytes.length, paginas, jaAssinado })
    } catch (erro) {
      mudarArquivo(id, { estado: 'erro', erro: mensagemDeErro(erro, 'abrir o arquivo') })
    }
  }

  // The effect event reads the draft without making it a dependency, so the effect need not rerun,
  // and download again, on each draft change.
  const trazerOsGuardados = useEffectEvent(() => {
    for (const arquivo of rascunho.arquivos) if (!arquivo.bytes) void trazer(arquivo)
  })
  useEffect(() => trazerOsGuardados(), [])

  async function adicionar(arquivos: readonly File[]) {
    if (!orgId || !uid) return
    setLendo(true)
    const recusas: string[] = []
    // Counted locally because rascunho stays fixed during the loop. With 2 files in the draft and
    // 3 accepted picks, the checks receive 2, 3 and 4; a refused pick does not advance the count.
    let quantos = rascunho.arquivos.length
    for (const arquivo of arquivos) {
      const escolhido = await lerPdfEscolhido(arquivo, quantos)
      if ('erro' in escolhido) {
        recusas.push(escolhido.erro)
        continue
      }
      const { bytes, paginas, jaAssinado } = escolhido
      const id = novoIdLocal('d')
      const novo: ArquivoDoRascunho = {
        id,
        nome: arquivo.name.slice(0, MAXIMO_DO_NOME) || 'documento.pdf',
        caminho: caminhoDoRascunho(orgId, uid, id),
        paginas,
        bytes,
        tamanho: bytes.length,
        jaAssinado,
        estado: 'enviando',
        erro: null,
        origem: 'upload',
      }
      quantos++
      // Added before the upload starts, since subir can only mark a file that is in the list. The
      // first file names an untitled draft; later ones find the title filled and leave it.
      mudar(atual => ({
        ...atual,
        titulo: tituloEditado ? atual.titulo : atual.titulo || tituloDoArquivo(novo.nome),
        arquivos: [...atual.arquivos, novo],
      }))
      void subir(novo)
    }
    setRecusados(recusas)
    setLendo(false)
  }

  function remover({ id, caminho, origem }: ArquivoDoRascunho) {
    mudar(atual => ({
      ...atual,
      arquivos: atual.arquivos.filter(arquivo => arquivo.id !== id),
      campos: atual.campos.filter(campo => campo.documentoId !== id),
    }))
    // O PDF de um modelo serve aos próximos envios.
    if (origem !== 'modelo-pdf') void clienteDeAssinaturas.apagarRascunho(caminho)
  }

  return {
    recusados,
    lendo,
    adicionar,
    remover,
    // Having bytes means the file was read here and only the upload is repeated; without them it
    // has to be downloaded again.
    tentarDeNovo: (arquivo: ArquivoDoRascunho) => void (arquivo.bytes ? subir(arquivo) : trazer(arquivo)),
  }
}
