/*
 * Generates the whole demonstration with the clock held at seven in the morning, walks each
 * document down to its leaves and collects the path of every instant later than that moment,
 * unless the path names something scheduled.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { paraMs } from '@/data/calendario/fuso'
import { gerarDemonstracao } from './gerar'

vi.setConfig({ testTimeout: 400_000 })
afterEach(() => void vi.useRealTimers())

/** O que se marca para depois: prazos, validades e horas previstas. */
const MARCADO_PARA_DEPOIS = /prazoEm|apagarEm|linkAte|valeAte|periciaEm|proxima\w*Em|expiraEm|previst[oa]$|\.ate$/i
/**
 * A bare day such as 2027-01-04 does not match, so it is not compared with the hour.
 */
const COM_HORA = /^\d{4}-\d\d-\d\dT\d\d:\d\d/

function ehInstante(valor: unknown): boolean {
  if (typeof valor === 'string') return COM_HORA.test(valor)
  // Um número deste tamanho só pode ser um instante em milissegundos.
  if (typeof valor === 'number') return valor > 1.5e12 && valor < 2.5e12
  // An object with toMillis counts as an instant, so the walk stops there instead of going into
  // its fields.
  return valor instanceof Date || (typeof valor === 'object' && valor !== null && 'toMillis' in valor)
}

test('às sete da manhã, nada do que os exemplos contam está por acontecer', async () => {
  const agora = new Date('2027-01-04T07:00:00-03:00')
  // Only Date is faked; real timers keep the asynchronous loading moving.
  vi.useFakeTimers({ now: agora, toFake: ['Date'] })
  const porAcontecer: string[] = []
  const procurar = (onde: string, valor: unknown): void => {
    if (ehInstante(valor)) {
      if (paraMs(valor)! > +agora && !MARCADO_PARA_DEPOIS.test(onde)) porAcontecer.push(onde)
    } else if (typeof valor === 'object' && valor !== null)
      for (const [campo, dentro] of Object.entries(valor)) if (dentro) procurar(`${onde}.${campo}`, dentro)
  }
  for (const documentos of (await gerarDemonstracao('2027-01-04')).values())
    for (const { colecao, id, dados } of documentos) procurar(`${colecao}/${id}`, dados)
  expect(porAcontecer).toEqual([])
})
