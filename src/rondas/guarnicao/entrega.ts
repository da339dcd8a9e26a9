import { ehPngDesenhado } from '../escolta/liberacoes'
import type { Escolta } from '../escolta/tipos'

export type Recebedor = Omit<NonNullable<Escolta['recebedor']>, 'em'>

export const errosDaEntrega = ({ nome, foto, assinaturaPng }: Recebedor) => ({
  nome: nome.trim().length < 3 && 'Diga quem recebeu a carga.',
  // Quem recebe pode não querer assinar; de algum modo tem de ficar provado.
  assinaturaPng:
    !ehPngDesenhado(assinaturaPng) && !foto && 'Peça a assinatura de quem recebeu, ou fotografe a entrega.',
})
