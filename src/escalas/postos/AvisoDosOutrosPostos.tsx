import { Aviso } from '@/data/ui/avisos/Aviso'
import { veOndeTodosTrabalham } from '../jornada/semPosto'

/** Numa tela que faz contas pela escala de cada um, para quem só vê alguns postos. */
export const AvisoDosOutrosPostos = () =>
  veOndeTodosTrabalham() ? null : (
    <Aviso>
      Seu acesso vê só alguns postos: quem trabalha nos outros aparece sem escala, e a conta dessas pessoas não é a que
      vale.
    </Aviso>
  )
