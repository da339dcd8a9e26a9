/*
 * Turns a clock's verdict into a badge, with the tone and label in view and the longer detail in
 * its title.
 */
import { Selo } from '@/data/ui/avisos/Selo'
import type { DispositivoPareado } from '../../tipos'
import { type SaudeDoRelogio, veredictoDoRelogio } from './saude'

interface Props {
  relogio: DispositivoPareado
  saude: SaudeDoRelogio | undefined
  agora: number
}

export function SeloDaSaude({ relogio, saude, agora }: Props) {
  const { tom, rotulo, detalhe } = veredictoDoRelogio(relogio, saude, agora)
  return (
    <Selo tom={tom} title={detalhe}>
      {rotulo}
    </Selo>
  )
}
