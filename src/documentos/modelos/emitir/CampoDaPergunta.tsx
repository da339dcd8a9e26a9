/*
 * Draws one question of the model, with the control that suits its format. The value stays a
 * string for every format and changes go up through `mudar`, so this component keeps no state and
 * validates nothing beyond the length limit.
 */
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO } from '@/data/ui/formulario/secoes'
import type { PerguntaDoModelo } from '../modelo'

interface Props {
  campo: PerguntaDoModelo
  valor: string
  mudar: (valor: string) => void
  erro?: string
}

const MAIOR_LINHA = 400
const MAIOR_TEXTO = 4000

/**
 * Short text, numbers and money share the last control. The latter two ask for the decimal keypad,
 * which is a hint to the device and does not stop letters from being typed.
 */
function controleDa({ formato, opcoes = [] }: PerguntaDoModelo, valor: string, mudar: (valor: string) => void) {
  if (formato === 'longo') return <CaixaDeTexto rows={4} maxLength={MAIOR_TEXTO} value={valor} aoMudar={mudar} />
  if (formato === 'escolha')
    return <Selecao value={valor} vazio="Escolher" opcoes={opcoes} aoEscolher={escolhida => mudar(escolhida ?? '')} />
  if (formato === 'data') return <CampoData value={valor} aoMudar={mudar} />
  return (
    <CampoTexto
      maxLength={MAIOR_LINHA}
      inputMode={formato === 'texto' ? undefined : 'decimal'}
      placeholder={formato === 'dinheiro' ? '0,00' : undefined}
      value={valor}
      aoMudar={mudar}
    />
  )
}

export const CampoDaPergunta = ({ campo, valor, mudar, erro }: Props) => (
  <CampoForm
    label={campo.rotulo}
    required={campo.obrigatorio}
    hint={campo.ajuda}
    error={erro}
    className={campo.formato === 'longo' ? CAMPO_INTEIRO : undefined}
  >
    {controleDa(campo, valor, mudar)}
  </CampoForm>
)
