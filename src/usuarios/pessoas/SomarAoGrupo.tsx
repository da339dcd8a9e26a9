import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { type MudancaAoSomar, nadaMuda } from './modeloNovo'

interface Props {
  mudanca: MudancaAoSomar
  escolhida: boolean
  aoEscolher: (soma: boolean) => void
}

/** A passagem ao modelo em que o que é da pessoa soma ao que vem do grupo. */
export function SomarAoGrupo({ mudanca, escolhida, aoEscolher }: Props) {
  return (
    <LinhaDeMarcar
      checked={escolhida}
      aoMudar={aoEscolher}
      detalhe={
        nadaMuda(mudanca)
          ? 'Passar esta pessoa para o modelo novo não muda nada no acesso dela.'
          : [
              mudanca.ganha.length > 0 && `Ela passaria a ter: ${mudanca.ganha.join(', ')}.`,
              mudanca.perde.length > 0 && `Deixaria de ter: ${mudanca.perde.join(', ')}.`,
            ]
              .filter(Boolean)
              .join(' ')
      }
    >
      O que é dela soma ao que vem do grupo
    </LinhaDeMarcar>
  )
}
