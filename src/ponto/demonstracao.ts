/*
 * Builds the example clocks and the example punches made on them. The clocks are made first
 * because comAsProvas receives the same list when it completes the documents from
 * frequenciaDeExemplo, so both sides share ids and posts.
 */
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { Posto } from '@/escalas/tipos'
import { comAsProvas } from './bater/demonstracao/provas'
import { frequenciaDeExemplo } from './demonstracao/frequencia'
import type { DispositivoPareado } from './tipos'

/** Um tablet em cada posto de vários turnos, e três que ficam nas portas dos eventos. O primeiro é pareado ao abrir a casa. */
function relogiosDeExemplo(postos: readonly Posto[]): DispositivoPareado[] {
  // Takes the posts at positions 0, 4, 8 and so on: nine posts give three clocks.
  const nosPostos = postos
    .filter((_, i) => i % 4 === 0)
    .map(({ id, nome, clienteId }) => ({ nome: `Relógio ${nome}`, postoId: id, clienteId, postosIds: [id] }))
  const portaria = {
    nome: 'Relógio da Portaria',
    postoId: 'posto-08',
    clienteId: 'cliente-03',
    postosIds: ['posto-08'],
  }
  const quiosques = ['A', 'B', 'C'].map(portao => ({ nome: `Quiosque Portão ${portao}`, tipo: 'eventos' as const }))
  // The id comes from the position: the portaria is dispositivo-01, and an entry inserted earlier
  // renumbers those after it.
  return [portaria, ...nosPostos, ...quiosques].map((relogio, i) => ({
    id: `dispositivo-${String(i + 1).padStart(2, '0')}`,
    ativo: true,
    ...relogio,
  }))
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro', 'escalas', 'escalas/zerar'],
  gerar(hoje, acervo) {
    const relogios = relogiosDeExemplo(acervo<Posto>('postos'))
    return [
      ...relogios.map(relogio => documento('dispositivos', relogio)),
      ...comAsProvas(frequenciaDeExemplo(hoje, acervo), relogios, hoje, acervo),
    ]
  },
}
