import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { Posto } from '@/escalas/tipos'
import { frequenciaDeExemplo } from './demonstracao/frequencia'
import type { DispositivoPareado } from './tipos'

/** Um tablet em cada posto de vários turnos, e dois que acompanham os eventos. O primeiro é pareado ao abrir a casa. */
function relogiosDeExemplo(postos: readonly Posto[]): DispositivoPareado[] {
  const nosPostos = postos
    .filter((_, i) => i % 4 === 0)
    .map(({ id, nome, clienteId }) => ({ nome: `Relógio ${nome}`, postoId: id, clienteId, postosIds: [id] }))
  return [...nosPostos, { nome: 'Quiosque Portão A' }, { nome: 'Quiosque Portão B' }].map((relogio, i) => ({
    id: `dispositivo-${String(i + 2).padStart(2, '0')}`,
    ativo: true,
    ...relogio,
  }))
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro', 'escalas'],
  gerar(hoje, acervo) {
    const relogios = relogiosDeExemplo(acervo<Posto>('postos')).map(relogio => documento('dispositivos', relogio))
    return [...relogios, ...frequenciaDeExemplo(hoje, acervo)]
  },
}
