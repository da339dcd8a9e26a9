/*
 * Checks that two phones working on the same visit, without seeing each other, end in the same
 * result whatever order their writes arrive in. Small gestures change a visit, gravacoes turns
 * them into one phone's successive writes, ordens mixes two phones' writes and chegar applies them
 * one by one through juntarVisitas. The later tests cover corrections, removed stops and very long
 * lists.
 */
import { processadorDaLinha } from '@ferramentas/base/processadorDaLinha'
import { expect, test } from 'vitest'
import { juntarVisitas } from './juntarVisitas'
import { lerExecucaoVisita } from './leitura'
import type { VisitaAoPosto } from './tipos'
import { iniciarOuRetomarVisita, tempoNoLocal } from './visitaEstado'

type Gesto = (visita: VisitaAoPosto) => VisitaAoPosto

const as = (hora: string) => `2026-11-30T${hora}:00.000Z`
const GEO = { distM: 10, precisaoM: 5 }
const chega =
  (hora: string): Gesto =>
  visita =>
    iniciarOuRetomarVisita(visita, as(hora), GEO)!
const sai =
  (hora: string, semSinalMin = 0): Gesto =>
  visita => ({ ...visita, saidaEm: as(hora), ...(semSinalMin && { semSinalMin }) })
/**
 * A correction keeps the first resumoEm and moves only resumoMudadoEm, which is the one the merge
 * compares.
 */
const resume =
  (resumo: string, hora: string): Gesto =>
  visita => ({ ...visita, resumo, resumoEm: visita.resumoEm ?? as(hora), resumoMudadoEm: as(hora) })
const fotografa =
  (i: number, hora: string): Gesto =>
  visita => ({
    ...visita,
    obrigacoes: visita.obrigacoes.map((dela, n) => (n === i ? { ...dela, feitaEm: as(hora), fotos: [hora] } : dela)),
  })
const acha =
  (texto: string, hora: string): Gesto =>
  visita => ({
    ...visita,
    observacoes: [...(visita.observacoes ?? []), { texto, fotoUrl: null, fotos: [], em: as(hora) }],
  })
const responde =
  (resposta: 'sim' | 'nao', hora: string): Gesto =>
  visita => ({ ...visita, ocorrencia: { resposta, em: as(hora) } })

const [vazia] = lerExecucaoVisita({
  visitas: [{ postoId: 'a', chegadaEm: null, saidaEm: null, obrigacoes: [{ nome: 'Fachada' }, { nome: 'Doca' }] }],
}).visitas as [VisitaAoPosto]

/** Cada gravação de um telefone que não vê o outro: o que ele tinha lido, e como ficou. */
function gravacoes(gestos: readonly Gesto[]) {
  // What one write leaves is what the next has as read, as on a phone that sees only its own
  // changes.
  let lida = vazia
  return gestos.map(gesto => {
    const gravacao = { lida, minha: gesto(lida) }
    lida = gravacao.minha
    return gravacao
  })
}

/** Todas as ordens em que as gravações de dois telefones podem chegar. */
function ordens<T>([a, ...as]: readonly T[], [b, ...bs]: readonly T[]): T[][] {
  // Each phone's own order is kept; only the mixing varies. Two lists of four give 8!/(4!·4!) = 70
  // orders.
  if (a === undefined || b === undefined) return [[a, ...as, b, ...bs].filter(item => item !== undefined)]
  return [...ordens(as, [b, ...bs]).map(resto => [a, ...resto]), ...ordens([a, ...as], bs).map(resto => [b, ...resto])]
}

/**
 * Starts from the empty visit, and each write is merged with what the earlier ones left stored.
 */
const chegar = (ordem: ReturnType<typeof gravacoes>): VisitaAoPosto =>
  ordem.reduce((guardada, { lida, minha }) => juntarVisitas([lida], [minha], [guardada])[0]!, vazia)

test('no mesmo posto, o que dois telefones fizeram sem se verem fica igual em qualquer ordem', () => {
  const semSinal = gravacoes([chega('09:00'), fotografa(0, '09:10'), acha('Porta aberta', '09:15'), sai('09:30', 20)])
  const outro = gravacoes([chega('11:00'), responde('nao', '11:05'), resume('Tudo certo.', '11:10'), sai('12:00', 12)])
  const ficam = ordens(semSinal, outro).map(chegar)
  expect(ficam).toHaveLength(70)
  for (const fica of ficam) expect(fica).toEqual(ficam[0])
  // The second arrival closes the 09:30 exit as a round trip until 11:00, and 12:00 remains the
  // final exit, with its own 12 minutes without signal. The 'nao' turns into 'sim' because the
  // other phone had noted an open door.
  expect(ficam[0]).toMatchObject({
    chegadaEm: as('09:00'),
    saidaEm: as('12:00'),
    semSinalMin: 12,
    idasEVindas: [{ saiuEm: as('09:30'), voltouEm: as('11:00') }],
    obrigacoes: [{ feitaEm: as('09:10'), fotos: ['09:10'] }, { feitaEm: null }],
    observacoes: [{ texto: 'Porta aberta' }],
    ocorrencia: { resposta: 'sim' },
    resumo: 'Tudo certo.',
  })
  // From 09:00 to 12:00 are 180 minutes, less the 90 spent away.
  expect(tempoNoLocal(ficam[0])?.minutos).toBe(90)
})

test('o que se corrigiu ou apagou depois não volta com o telefone que estava sem sinal', () => {
  const semSinal = gravacoes([resume('Rascunho', '09:00')])
  // The empty text is a summary erased at 10:00: it must beat the 09:00 draft just as a corrected
  // one does.
  for (const resumo of ['Certo', ''])
    for (const ordem of ordens(semSinal, gravacoes([resume('Outro', '09:30'), resume(resumo, '10:00')])))
      expect(chegar(ordem).resumo).toBe(resumo)
  // A saída que um telefone esquecido só percebeu à tarde, e a visita que a base tirou antes de alguém lá ir.
  const presenca = gravacoes([chega('09:00'), sai('10:00')])
  // This phone had read the arrival but not the exit. Of two exits with no arrival between them
  // the first counts, so 13:00 does not replace 10:00.
  const esquecido = { lida: presenca[0]!.minha, minha: sai('13:00')(presenca[0]!.minha) }
  expect(chegar([...presenca, esquecido]).saidaEm).toBe(as('10:00'))
  // A stop that was read, never reached and is no longer stored stays out; one that had not been
  // read counts as new and goes in.
  expect(juntarVisitas([vazia], [vazia], [])).toEqual([])
  expect(juntarVisitas([], [vazia], [])).toEqual([vazia])
})

test('milhares de observações de um telefone estragado não prendem quem as junta', () => {
  const com = (quem: string): VisitaAoPosto => ({
    ...vazia,
    observacoes: Array.from({ length: 8_000 }, (_, i) => ({
      texto: `${quem}${i}`,
      fotoUrl: null,
      fotos: [],
      em: as('10:00'),
    })),
  })
  const desde = processadorDaLinha()
  // The a's were read but are in neither list now, so they go; the 8,000 b's and 8,000 c's are
  // additions from each side and all stay.
  expect(juntarVisitas([com('a')], [com('b')], [com('c')])[0]!.observacoes).toHaveLength(16_000)
  // Comparadas uma a uma levariam minutos; numa máquina ocupada isto leva segundos.
  expect(processadorDaLinha() - desde).toBeLessThan(30_000)
})
