/*
 * Shows a button that picks an image from the device, uploads it and hands its id to the parent.
 * The button clicks a hidden-away file selector through a ref, and the chosen file goes through
 * gravar, which keeps the button disabled during the upload.
 */
import { ImagePlus } from 'lucide-react'
import { useRef } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao, type VarianteDoBotao } from '@/data/ui/pagina/Botao'
import { motivoDoErro } from '@/sessao/erros/frases'
import { enviarImagemDoEstudio } from '../../apresentacao/imagensGuardadas'

/**
 * Turns a failed upload into the sentence that gravar uses for the error.
 */
const frase = (erro: unknown) => `Não consegui usar a imagem: ${motivoDoErro(erro)}.`

interface Props {
  aoEnviar: (id: string) => void
  rotulo?: string
  variante?: VarianteDoBotao
}

export function BotaoDeImagem({ aoEnviar, rotulo = 'Enviar imagem', variante = 'secundario' }: Props) {
  const seletor = useRef<HTMLInputElement>(null)
  const { gravar, gravando } = useGravacao({ frase })
  const enviar = (arquivo: File) =>
    gravar(async () => {
      // The parent hears of the image only after the upload has finished; if it fails, aoEnviar is
      // not called.
      aoEnviar(await enviarImagemDoEstudio(arquivo))
      return ''
    })
  return (
    <>
      <Botao
        variante={variante}
        icone={<ImagePlus aria-hidden size={16} />}
        disabled={gravando}
        onClick={() => seletor.current?.click()}
      >
        {gravando ? 'Enviando…' : rotulo}
      </Botao>
      <SeletorDeArquivo
        ref={seletor}
        accept="image/png,image/jpeg,image/webp"
        aria-label={rotulo}
        aoEscolher={([arquivo]) => void enviar(arquivo)}
      />
    </>
  )
}
