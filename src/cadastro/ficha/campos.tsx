import type { ComponentProps, ReactNode } from 'react'
import { CampoData } from '../../data/ui/formulario/CampoData'
import { CampoForm } from '../../data/ui/formulario/CampoForm'
import { CampoTexto } from '../../data/ui/formulario/CampoTexto'
import type { FichaAberta, FormularioDaFicha } from './contrato'

type CampoEscrito = {
  [C in keyof FormularioDaFicha]-?: FormularioDaFicha[C] extends string | undefined ? C : never
}[keyof FormularioDaFicha]

interface PropsDoTexto extends Omit<ComponentProps<'input'>, 'form' | 'value' | 'onChange'> {
  ficha: FichaAberta
  campo: CampoEscrito
  rotulo: string
  hint?: ReactNode
  ajuda?: ReactNode
  escrever?: (texto: string) => string
  largura?: string
}

/** Um campo de texto da ficha, com o erro do último salvamento. */
export const TextoDaFicha = ({
  ficha: { form, mudar, erros },
  campo,
  rotulo,
  hint,
  ajuda,
  required,
  escrever = texto => texto,
  largura,
  ...resto
}: PropsDoTexto) => (
  <CampoForm label={rotulo} error={erros[campo]} hint={hint} ajuda={ajuda} required={required} className={largura}>
    <CampoTexto
      autoComplete="off"
      {...resto}
      value={form[campo] ?? ''}
      onChange={({ target }) => mudar({ [campo]: escrever(target.value) })}
    />
  </CampoForm>
)

interface PropsDoDia {
  ficha: FichaAberta
  campo: CampoEscrito
  rotulo: string
  nascimento?: boolean
  hint?: ReactNode
}

export const DiaDaFicha = ({ ficha: { form, mudar, erros }, campo, rotulo, nascimento, hint }: PropsDoDia) => (
  <CampoForm label={rotulo} error={erros[campo]} hint={hint}>
    <CampoData value={form[campo] ?? ''} nascimento={nascimento} onChange={dia => mudar({ [campo]: dia })} />
  </CampoForm>
)
