/*
 * Pins down the rules of acoes, from the refusal sentence through the offered buttons to the event
 * an action becomes, and then how montarEventoDoAtivo trims that event. The sample assets cover
 * the places an asset can be, and the cases compare exact sentences, so rewording a message means
 * changing it here too.
 */
import { expect, test } from 'vitest'
import type { Ativo } from '../tipos'
import { type AcaoDoBem, acoesPermitidas, eventoDaAcao, motivoDaRecusaDaAcao } from './acoes'
import { montarEventoDoAtivo } from './montarEvento'

const bem = (campos: Partial<Ativo> = {}): Ativo => ({ id: 'b', patrimonio: 'PAT-1', categoria: 'Rádio HT', ...campos })
const guardado = bem({ posseTipo: 'almoxarifado', posseNome: 'Almoxarifado' })
/**
 * The condition regular is there to tell a kept condition from the default bom in the event tests.
 */
const comAna = bem({ posseTipo: 'pessoa', posseId: 'ana', posseNome: 'Ana', condicao: 'regular' })
const noPosto = bem({ posseTipo: 'posto', posseId: 'p1', posseNome: 'Portaria', clienteId: 'c1' })
const naOficina = bem({ estado: 'manutencao', posseTipo: 'terceiro', posseNome: 'Conserta Já' })
const ANA = { id: 'ana', nome: 'Ana' }
const BIA = { id: 'bia', nome: 'Bia' }
const PORTARIA = { id: 'p1', nome: 'Portaria', clienteId: 'c1' }

// The last value is the expected refusal, with null for an accepted action. Counting is refused
// for a written-off asset but accepted in repair. Ana's asset cannot be delivered to Bia, yet it
// can be passed to her.
test.each<[Ativo, AcaoDoBem, typeof ANA | null, string | null]>([
  [
    bem({ estado: 'baixado', baixaMotivo: 'roubo' }),
    'conferir',
    null,
    'Está baixado como perda. Se foi encontrado, abra a ficha e toque em Reativar.',
  ],
  [naOficina, 'conferir', null, null],
  [naOficina, 'entregar', ANA, 'Está na assistência (Conserta Já). Na ficha, use Voltou do conserto.'],
  [noPosto, 'devolver', null, 'Não está com ninguém: está em Portaria.'],
  [comAna, 'recolher', null, 'Está com Ana. Use Devolver, para fechar o termo.'],
  [comAna, 'entregar', ANA, 'Já está com Ana.'],
  [comAna, 'entregar', BIA, 'Está com Ana. Registre a devolução antes de entregar a outra pessoa.'],
  [comAna, 'passar', BIA, null],
  [noPosto, 'transferir', PORTARIA, 'Já está neste posto.'],
  [guardado, 'recolher', null, 'Já está no almoxarifado.'],
  [guardado, 'entregar', BIA, null],
])('%o: %s', (ativo, acao, alvo, recusa) => {
  expect(motivoDaRecusaDaAcao(ativo, acao, alvo)).toBe(recusa)
})

/**
 * With podeOcorrencia left out, reporting a loss follows podeMover; soConfere sets it by hand to
 * separate the two.
 */
const todas = { podeMover: true, podeBaixar: true }
const soConfere = { podeMover: false, podeBaixar: false, podeOcorrencia: true, motivoSemMover: 'peça.' }

// Main actions stand before the bar and the others after it, in display order. An asset in repair
// offers only conferir, even to someone who holds every permission.
test.each([
  [guardado, todas, 'entregar conferir | transferir extravio baixa'],
  [noPosto, { ...todas, podeBaixar: false }, 'entregar conferir | transferir recolher extravio'],
  [comAna, todas, 'devolver passar | conferir extravio baixa'],
  [bem({ estado: 'extraviado' }), todas, 'encontrado | baixa'],
  [naOficina, todas, 'conferir | '],
  [bem({ estado: 'baixado' }), todas, ' | '],
  [guardado, soConfere, 'conferir | extravio'],
])('%o oferece %s', (ativo, permissoes, oferta) => {
  const { principais, outras } = acoesPermitidas(ativo, permissoes)
  expect(`${principais.join(' ')} | ${outras.join(' ')}`).toBe(oferta)
})

test('a ação vira um acontecimento, ou a frase que diz por que não', () => {
  // The form gives no condition, so the asset's own regular is kept, and a note made of spaces
  // becomes null.
  expect(eventoDaAcao('passar', comAna, { pessoa: BIA, observacao: '  ' })).toEqual({
    evento: { tipo: 'entrega', destino: { tipo: 'pessoa', ...BIA }, condicaoDepois: 'regular', observacao: null },
  })
  // A return does not inherit the old condition: the asset was regular and comes back as bom
  // because the form says nothing else.
  expect(eventoDaAcao('devolver', comAna, { volta: 'posto', posto: PORTARIA })).toMatchObject({
    evento: { tipo: 'devolucao', destino: { tipo: 'posto', id: 'p1' }, condicaoDepois: 'bom', clienteId: 'c1' },
  })
  // The fixed note stands because the form brought none.
  expect(eventoDaAcao('encontrado', bem({ estado: 'extraviado' }), {})).toMatchObject({
    evento: { tipo: 'transferencia', destino: { tipo: 'almoxarifado' }, observacao: 'Foi encontrado.' },
  })
  expect(eventoDaAcao('entregar', guardado, {}).erro).toBe('Escolha quem recebe.')
  expect(eventoDaAcao('devolver', comAna, { volta: 'posto' }).erro).toBe('Escolha o posto para onde ele volta.')
  expect(eventoDaAcao('baixa', guardado, {}).erro).toBe('Escolha o motivo da baixa.')
})

test('o acontecimento só guarda o que tem valor, e o rosto só assina quando confere', () => {
  const rosto = { resultado: 'nao-confere', em: '', aparelho: '' } as const
  const dados = { tipo: 'entrega', valorCentavos: 0, assinadoPeloRosto: true, passo: 'x', clienteId: null } as const
  // The null clienteId falls back to c1 from the asset. A value of 0 and a passo that is plain
  // text are left out of the event.
  const evento = montarEventoDoAtivo(noPosto, { ...dados, confirmacaoFacial: rosto }, null, 'agora')
  expect(evento).toMatchObject({ origem: { tipo: 'posto', id: 'p1', nome: 'Portaria' }, clienteId: 'c1' })
  for (const campo of ['valorCentavos', 'assinadoPeloRosto', 'passo']) expect(evento).not.toHaveProperty(campo)
  // The same data with a matching face result keeps assinadoPeloRosto, so the flag depends on the
  // result and not on the caller's claim alone.
  const confere = { ...dados, confirmacaoFacial: { ...rosto, resultado: 'confere' } } as const
  expect(montarEventoDoAtivo(noPosto, confere, null, 'agora').assinadoPeloRosto).toBe(true)
})
