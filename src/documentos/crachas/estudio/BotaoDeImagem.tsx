/*
 * Lets the user pick an image, passes it through comprimirImagem, uploads the resulting blob and
 * hands the address to the caller, which decides where it goes. The steps run in order inside
 * gravar, and its gravando flag keeps the button disabled meanwhile.
 */
import { ImagePlus } from 'lucide-react'
import { useRef } from 'react'
import { enviarImagemDoCracha } from '@/data/arquivos/envios'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao } from '@/data/ui/pagina/Botao'
import { comprimirImagem, type ImagemPronta } from './comprimirImagem'
import type { Estudio } from './useEstudio'

interface Props {
  rotulo: string
  estudio: Estudio
  ladoMaior: number
  /** Um fundo cobre o cartão todo: o que nele é transparente já sairia branco. */
  opaca?: boolean
  feito: string
  aoEnviar: (endereco: string, imagem: ImagemPronta) => void
}

/**
 * An Error with an empty message also falls through to the general sentence.
 */
const frase = (erro: unknown) => (erro instanceof Error && erro.message) || 'Não consegui enviar a imagem.'

export function BotaoDeImagem({ rotulo, estudio, ladoMaior, opaca, feito, aoEnviar }: Props) {
  const seletor = useRef<HTMLInputElement>(null)
  const { gravar, gravando } = useGravacao({ frase })
  const modeloId = estudio.modelo?.id ?? ''
  const enviar = (arquivo: File) =>
    gravar(async () => {
      const imagem = await comprimirImagem(arquivo, ladoMaior, opaca)
      const endereco = await enviarImagemDoCracha(modeloId, imagem.blob)
      // The model may be closed while the upload runs. modeloId was fixed when this handler was
      // created, so the check compares against the model the image was meant for; throwing here
      // skips aoEnviar.
      if (!estudio.continuaAberto(modeloId))
        throw new Error('O modelo se fechou antes de a imagem chegar. Abra-o e envie-a de novo.')
      aoEnviar(endereco, imagem)
      return feito
    })
  return (
    <>
      <Botao
        variante="escritorio"
        icone={<ImagePlus aria-hidden size={15} />}
        disabled={gravando}
        onClick={() => seletor.current?.click()}
      >
        {gravando ? 'Enviando…' : rotulo}
      </Botao>
      <SeletorDeArquivo
        ref={seletor}
        accept="image/*"
        aria-label={rotulo}
        aoEscolher={([arquivo]) => void enviar(arquivo)}
      />
    </>
  )
}
