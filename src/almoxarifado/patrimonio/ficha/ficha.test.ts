/*
 * Exercises the rules behind the asset's page with plain objects and no rendering: which actions
 * are offered, what the form refuses, what request it produces and how an event reads afterwards.
 * The builders below give a valid asset and actor, and each test overrides only the fields it is
 * about.
 */
import { expect, test } from 'vitest'
import { type Ator, montarAtor } from '@/sessao/permissoes/ator'
import type { PapelBase } from '@/sessao/tipos'
import { lugarAlmoxarifado } from '../../bens/vocabulario'
import type { Ativo, EventoDoAtivo } from '../../tipos'
import { alternarTipo, fraseDosMarcados, tiposParaEscolher } from '../tiposComFoto'
import { acoesDaFicha } from './acoesDaFicha'
import { copiaParaOutroBem, detalheDoEvento, provaDoEvento, tituloDoEvento } from './eventoNaTela'
import { errosDaAcao, formularioDaFicha, pedidoDeEvento } from './pedidoDeEvento'
import { termoDaEntregaFeita } from './termoDaEntregaFeita'

const ana = { id: 'ana', nome: 'Ana' }
/**
 * By default in use at post 'p1', which is why the tests about "already there" use that same id.
 */
const bem = (campos: Partial<Ativo> = {}): Ativo => ({
  id: '1',
  patrimonio: 'PAT-1',
  categoria: 'Rádio HT',
  estado: 'em-uso',
  posseTipo: 'posto',
  posseId: 'p1',
  ...campos,
})
/**
 * Only the role varies, so a difference between two actors comes from it.
 */
const quem = (role: PapelBase): Ator =>
  montarAtor({
    conta: { uid: 'u', email: null, tipo: 'pessoa', daEquipe: false, funcionarioId: null },
    orgId: 'o',
    perfil: { uid: 'u', nome: 'Marta', role, ativo: true },
    grupos: [],
  })

// Each row gives a description, the fields to change, the action that must come first and one that
// must be absent.
test.each([
  ['no posto', {}, 'entrega', 'devolucao'],
  ['com alguém', { posseTipo: 'pessoa' }, 'devolucao', 'transferencia'],
  ['na assistência', { estado: 'manutencao' }, 'manutencao-retorno', 'entrega'],
  ['extraviado', { estado: 'extraviado' }, 'encontrado', 'extravio'],
  ['baixado', { estado: 'baixado' }, 'reativacao', 'baixa'],
] as const)('o bem %s oferece o que cabe agora', (_, campos, primeira, nunca) => {
  const acoes = acoesDaFicha(bem(campos), quem('Admin'))
  // The position is part of the rule, since the list is ordered by how common each action is.
  expect(acoes[0]).toBe(primeira)
  expect(acoes).not.toContain(nunca)
})

test('quem não move bens só os confere', () => {
  const acoes = acoesDaFicha(bem(), quem('Colaborador'))
  expect(acoes).toContain('contagem')
  expect(acoes).not.toContain('entrega')
  // Sending to repair has a permission check of its own, apart from the one for moving assets, so
  // it is asserted separately.
  expect(acoes).not.toContain('manutencao-envio')
})

test('uma entrega desenhada não se diz assinada pelo rosto; a do rosto, sim', () => {
  const passo = {
    foto: null,
    confirmacao: { resultado: 'confere', em: '2026-01-01T12:00:00Z', aparelho: 'x' },
  } as const
  // The face already matches in this form, so the second half of the test shows that adding a
  // drawing is enough to change the outcome.
  const form = { ...formularioDaFicha('entrega'), pessoaId: 'ana', passo }
  const assinatura = { dataUrl: 'data:image/png;base64,x', nome: 'Ana', documento: null }
  const quemRecebe = { pessoa: ana, posto: null }
  expect(pedidoDeEvento('entrega', form, quemRecebe)).toMatchObject({
    destino: { tipo: 'pessoa', id: 'ana' },
    assinadoPeloRosto: true,
  })
  const desenhada = pedidoDeEvento('entrega', { ...form, assinatura }, quemRecebe)
  expect(desenhada).toMatchObject({ assinaturaDataUrl: assinatura.dataUrl, passoDoRosto: passo })
  // The key must be absent, not merely false. The face step still travels in passoDoRosto, so its
  // result is not lost.
  expect(desenhada).not.toHaveProperty('assinadoPeloRosto')
})

test('a ida a uma assistência leva a ordem; a que espera no almoxarifado, não', () => {
  // No workshop name and no defect are filled in: the name becomes 'Terceiro' and the trimmed
  // observation, 'Não liga', serves as the defect.
  const form = { ...formularioDaFicha('manutencao-envio'), observacao: ' Não liga ' }
  const ninguem = { pessoa: null, posto: null }
  expect(pedidoDeEvento('manutencao-envio', form, ninguem)).toMatchObject({
    destino: { tipo: 'terceiro', nome: 'Terceiro' },
    ordemServico: { fornecedor: 'Terceiro', defeito: 'Não liga', prazo: null },
  })
  // Same action and same answers; only the destination changes, and that alone removes the order.
  const noAlmoxarifado = pedidoDeEvento('manutencao-envio', { ...form, destinoTipo: 'almoxarifado' }, ninguem)
  expect(noAlmoxarifado).not.toHaveProperty('ordemServico')
})

test('o bem consertado volta a quem o tinha; se já saiu, ao almoxarifado', () => {
  const ninguem = { pessoa: null, posto: null }
  // Leaves the form untouched, so what is tested is the destination it starts with.
  const destino = (voltaAOndeSaiu: boolean) =>
    pedidoDeEvento('manutencao-retorno', formularioDaFicha('manutencao-retorno', voltaAOndeSaiu), ninguem).destino
  // Null stands for the place the asset left from; the request names no place itself.
  expect(destino(true)).toBeNull()
  expect(destino(false)).toEqual(lugarAlmoxarifado)
})

test('o bem não vai para onde já está', () => {
  // 'p1' is where the default asset already is.
  const form = { ...formularioDaFicha('transferencia'), postoId: 'p1' }
  expect(errosDaAcao('transferencia', bem(), form).postoId).toBe('Já está neste posto.')
  // The form was made for a transfer, yet the person is still checked, because that rule looks at
  // the action and not at destinoTipo.
  const comAna = bem({ posseTipo: 'pessoa', posseId: 'ana', posseNome: 'Ana' })
  expect(errosDaAcao('entrega', comAna, { ...form, pessoaId: 'ana' }).pessoaId).toBe('Já está com Ana.')
})

test('o bem perdido acha-se também onde estava registrado', () => {
  const form = { ...formularioDaFicha('encontrado'), destinoTipo: 'posto' as const, postoId: 'p1' }
  // 'encontrado' is recorded as a 'transferencia', but the "already there" rule compares the
  // action, so finding the asset at its registered post raises no error.
  expect(Object.values(errosDaAcao('encontrado', bem({ estado: 'extraviado' }), form)).filter(Boolean)).toEqual([])
  expect(pedidoDeEvento('encontrado', form, { pessoa: null, posto: { id: 'p1', nome: 'Portaria' } })).toMatchObject({
    tipo: 'transferencia',
    destino: { tipo: 'posto', id: 'p1' },
    observacao: 'Foi encontrado.',
  })
})

test('o que a linha do tempo diz de cada registro', () => {
  // The cast lets each case give only the fields its helper reads. The motive 'dano' stays by
  // default and is ignored outside a write-off, save for occurrences.
  const evento = (campos: Partial<EventoDoAtivo>) => ({ tipo: 'baixa', motivo: 'dano', ...campos }) as EventoDoAtivo
  const baixa = evento({ valorCentavos: 90_00, observacao: 'caiu', origem: { tipo: 'posto', id: 'p', nome: 'Doca' } })
  // 90_00 is 9000 cents, hence 90,00. The dot after the currency sign accepts whichever space the
  // formatter puts there.
  expect(detalheDoEvento(baixa)).toMatch(/^Doca · Dano sem conserto · R\$.90,00 · caiu$/)
  expect(tituloDoEvento(evento({ tipo: 'ocorrencia', motivo: 'extravio' }))).toBe('Extravio')
  expect(provaDoEvento(evento({ fotoComprovacao: { motivo: 'sem câmera' } }))).toBe('Sem foto: sem câmera.')
  expect(provaDoEvento(evento({}))).toBe('')
})

test('o termo de uma entrega de antes sai como ela foi, e não como o bem está hoje', () => {
  const evento = (id: string, tipo: EventoDoAtivo['tipo'], quando: string, mais: object) =>
    ({ id, tipo, quando, origem: null, destino: null, ...mais }) as EventoDoAtivo
  // 15:00 UTC must come out as 12:00 on the paper, three hours earlier in local time.
  const entrega = evento('e', 'entrega', '2026-03-10T15:00:00Z', {
    origem: { tipo: 'posto', id: 'p1', nome: 'Doca' },
    destino: { tipo: 'pessoa', ...ana },
    registradoPorNome: 'Marta',
    assinaturaDataUrl: 'data:image/png;base64,QW5h',
  })
  const volta = evento('v', 'devolucao', '2026-04-02T15:00:00Z', { condicaoDepois: 'danificado' })
  // The asset is given as it is today, damaged and in another place, along with the later return,
  // so data leaking from the present would show up in the paper.
  const papel = termoDaEntregaFeita(entrega, {
    ativo: bem({ condicao: 'danificado', posseNome: 'Garagem' }),
    eventos: [volta, entrega],
    config: null,
    marca: { empresa: 'Vigia' },
    pessoa: { cpf: '529.982.247-25' },
    foto: null,
  })
  for (const dito of ['Recebido em 10/03/2026, 12:00', 'CPF 529.982.247-25', 'Doca', 'Marta', 'base64,QW5h'])
    expect(papel).toContain(dito)
  // Both words exist only in the current asset or in the later event, never in the delivery.
  expect(papel).not.toMatch(/danificado|Garagem/)
})

test('duplicar um bem deixa de fora o que é só dele', () => {
  const copia = copiaParaOutroBem(bem({ marca: 'Sertão', serie: 'S1', seguroAte: '2027-01-01', capaUrl: 'x' }))
  // The last three were not set on the source asset, so these are the defaults of the copy.
  expect(copia).toMatchObject({ marca: 'Sertão', propriedade: 'empresa', criticidade: 'B', preventivaCadaDias: 0 })
  // posseId matters too: the copy must not be born in the hands of whoever holds the original.
  for (const campo of ['serie', 'seguroAte', 'capaUrl', 'posseId']) expect(copia).not.toHaveProperty(campo)
})

test('um tipo marcado com outro acento aparece uma vez, como o catálogo o escreve', () => {
  expect(tiposParaEscolher([{ nome: 'Câmera' }], ['camera', 'Drone'])).toEqual(['Câmera', 'Drone'])
  // Switching a type off removes every spelling of it, not just the one clicked.
  expect(alternarTipo('Câmera', ['camera', 'CÂMERA', 'Drone'])).toEqual(['Drone'])
  // The names come out sorted, whatever order they were marked in.
  expect(fraseDosMarcados(['Drone', 'Câmera'])).toBe('2 tipos marcados: Câmera, Drone.')
})
