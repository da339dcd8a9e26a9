/*
 * Checks, on hand-made data and without a server, how refused attempts become lines and history,
 * how corrections gather under their occurrence, and how door photos are judged, worded and
 * sorted. The records carry just the fields a rule needs and are cast to the full type where that
 * leaves them incomplete.
 */
import { expect, test } from 'vitest'
import { agruparOcorrencias } from '../ocorrencias/agruparOcorrencias'
import type { FotoDeConferencia, OcorrenciaDoEvento, PresencaDeEvento, TentativaDePorta } from '../tiposDaNoite'
import { fotosPorPessoa, textoDoVeredito, vereditoDaFoto } from './fotoProva'
import { historicoDePortaPorEvento, linhasDasTentativas } from './tentativas'

/**
 * The two times agree: hour 100 is 100 × 3,600,000 ms.
 */
const naPorta = { eventoId: 'e1', localId: 'c', eventoData: '2026-10-20', horaIndice: 100, ultimaEmMs: 100 * 3_600_000 }
const semNome: TentativaDePorta = {
  ...naPorta,
  id: 'a',
  tipo: 'aparelho',
  contagem: { cpf_nao_encontrado: 3, rosto_nao_reconhecido: 0 },
  cpfsNaoEncontrados: ['***.1', '***.2'],
}
const daAna: TentativaDePorta = {
  ...naPorta,
  id: 'b',
  tipo: 'pessoa',
  prestadorId: 'ana',
  prestadorNome: 'Ana',
  motivo: 'palavra_nova',
  acao: 'saida',
  via: 'cpf',
  contagem: 2,
  primeiraEmMs: 1,
}

test('quem não foi identificado vira contagem; um motivo que não se conhece aparece como veio', () => {
  const [ana, anonimo, ...outras] = linhasDasTentativas([semNome, daAna])
  // The reason counted 0 times gives no line, so two records make exactly two lines.
  expect(outras).toEqual([])
  expect(ana).toMatchObject({ acao: 'check-out', via: 'CPF', motivo: 'palavra_nova', vezes: 2 })
  expect(anonimo).toMatchObject({ prestadorId: null, detalhe: 'CPF digitado: ***.1, ***.2', vezes: 3 })
  const presenca = { eventoId: 'e2', data: '2026-10-21', localNome: 'Arena' } as PresencaDeEvento
  // A night shows up with a presence and no refusal (e2), and also with a refusal and no presence
  // (e1).
  expect(historicoDePortaPorEvento([presenca], [daAna]).map(h => [h.eventoId, h.negadas.length])).toEqual([
    ['e2', 0],
    ['e1', 1],
  ])
})

test('uma retificação da retificação fica sob a ocorrência; a de um registro que sumiu, sozinha', () => {
  const ocorrencia = (id: string, em: string, retificaId?: string) => ({ id, em, retificaId }) as OcorrenciaDoEvento
  // Given out of order on purpose: c corrects b, which corrects a, so both belong under a, in the
  // order b, c. x points to a missing record and y to itself, and each stands alone as an orphan.
  const grupos = agruparOcorrencias([
    ocorrencia('c', '3', 'b'),
    ocorrencia('b', '2', 'a'),
    ocorrencia('a', '1'),
    ocorrencia('x', '0', 'sumiu'),
    ocorrencia('y', '5', 'y'),
  ])
  expect(grupos.map(g => [g.ocorrencia.id, g.retificacoes.map(r => r.id), g.orfa])).toEqual([
    ['x', [], true],
    ['a', ['b', 'c'], false],
    ['y', [], true],
  ])
})

test('a foto no limite ainda confere; as suspeitas vêm primeiro, e a mais nova fica no lugar da outra', () => {
  expect([
    vereditoDaFoto(0.5, true, 0.5),
    vereditoDaFoto(0.51, true, 0.5),
    vereditoDaFoto(null, true, 0.5),
    vereditoDaFoto(0.1, false, 0.5),
  ]).toEqual(['confere', 'nao_confere', 'sem_rosto', 'sem_cadastro'])
  const foto = (id: string, quem: string, campos: Partial<FotoDeConferencia>) =>
    ({ id, prestadorId: quem, prestadorNome: quem, tipo: 'entrada', ...campos }) as FotoDeConferencia
  // Dani's photo 4 replaces photo 3 as the entry, yet the suspicion from photo 3 remains. Caio
  // comes before Ana because his photo has origem 'cpf', although her name sorts first.
  const linhas = fotosPorPessoa([
    foto('1', 'ana', {}),
    foto('2', 'caio', { origem: 'cpf' }),
    foto('3', 'dani', { conferencia: { veredito: 'nao_confere', distancia: 0.7, pareceCom: 'Ana' } }),
    foto('4', 'dani', {}),
  ])
  expect(linhas.map(l => [l.prestadorId, l.entrada?.id, l.suspeita])).toEqual([
    ['dani', '4', true],
    ['caio', '2', false],
    ['ana', '1', false],
  ])
  expect(textoDoVeredito({ veredito: 'nao_confere', distancia: 0.7, pareceCom: 'Ana' }).texto).toBe(
    'a foto NÃO é dessa pessoa — parece Ana',
  )
})
