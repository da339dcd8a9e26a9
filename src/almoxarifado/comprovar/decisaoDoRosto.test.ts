/*
 * Feeds sequences of face readings to the decision step and checks at which reading it decides and
 * with what result. The helper passes the state from one step to the next, as the camera loop
 * does, and stops at the first verdict.
 */
import { expect, test } from 'vitest'
import { leiturasNecessarias } from '@/data/rosto/faceLimiar'
import {
  type EstadoDaConferenciaFacial,
  LIMITE_DE_LEITURAS_RUINS,
  passoDaConferenciaFacial,
  SEM_LEITURAS,
  type VereditoDaConferencia,
} from './decisaoDoRosto'

type Lida = [identificado: string | null, distancia: number | null, aoEsperado: number | null]

/** Em que leitura a janela se decide, e com quê. */
function ler(lidas: readonly Lida[]) {
  let estado: EstadoDaConferenciaFacial = SEM_LEITURAS
  for (const [i, [identificado, distancia, aoEsperado]] of lidas.entries()) {
    const leitura = {
      identificado,
      esperado: 'ana',
      distancia,
      aoEsperado,
      necessarias: leiturasNecessarias(distancia ?? Infinity),
    }
    const passo = passoDaConferenciaFacial(estado, leitura)
    if (passo.veredito) return { naLeitura: i + 1, ...passo.veredito, ruins: passo.estado.ruins }
    estado = passo.estado
  }
  // The readings ran out with no verdict.
  return null
}

const perto: Lida = ['ana', 0.4, 0.4]
const justo: Lida = ['ana', 0.45, 0.45]
/**
 * Bia is 0.3 away but Ana is 0.7 away; only the 0.7 can enter the best distance to the expected
 * person.
 */
const outra: Lida = ['bia', 0.3, 0.7]
const doServidor: Lida = ['ana', null, null]
const ninguem: Lida = [null, null, 0.62]

// In the last row, ninguem is the first bad reading, justo leaves that count alone, and seven of
// outra bring it to eight at reading 9. The distance is the smallest of 0.62, 0.45 and 0.7, so
// 0.45.
test.each<[string, Lida[], (Partial<VereditoDaConferencia> & { naLeitura: number; ruins?: number }) | null]>([
  ['bem perto, bastam duas', [perto, perto], { naLeitura: 2, resultado: 'confere', distancia: 0.4 }],
  ['mais longe, são três', [justo, justo, justo], { naLeitura: 3, resultado: 'confere', distancia: 0.45 }],
  [
    'outra pessoa no meio recomeça a conta, e continua contada',
    [justo, justo, outra, justo, justo, justo],
    { naLeitura: 6, resultado: 'confere', ruins: 1 },
  ],
  ['uma só não basta', [perto], null],
  ['o servidor não diz a distância, e confere do mesmo modo', [doServidor, doServidor, doServidor], { naLeitura: 3 }],
  [
    'as ruins somam-se mesmo com boas no meio, e fica a menor distância à pessoa',
    [ninguem, justo, ...Array.from({ length: LIMITE_DE_LEITURAS_RUINS - 1 }, () => outra)],
    { naLeitura: LIMITE_DE_LEITURAS_RUINS + 1, resultado: 'nao-confere', distancia: 0.45 },
  ],
])('%s', (_, lidas, esperado) => {
  // toMatchObject checks just the fields a row lists.
  if (esperado) expect(ler(lidas)).toMatchObject(esperado)
  else expect(ler(lidas)).toBeNull()
})
