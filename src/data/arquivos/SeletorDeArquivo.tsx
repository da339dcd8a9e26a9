import type { ComponentProps } from 'react'

interface Props extends Pick<ComponentProps<'input'>, 'ref' | 'accept' | 'capture' | 'multiple' | 'aria-label'> {
  aoEscolher: (arquivos: [File, ...File[]]) => void
}

/** A escolha de arquivos do aparelho, que um botão da tela abre. */
export const SeletorDeArquivo = ({ aoEscolher, ...resto }: Props) => (
  <input
    type="file"
    hidden
    {...resto}
    onChange={({ target }) => {
      const [primeiro, ...outros] = target.files ?? []
      // Limpo, o seletor avisa de novo quando a pessoa escolhe o mesmo arquivo.
      target.value = ''
      if (primeiro) aoEscolher([primeiro, ...outros])
    }}
  />
)
