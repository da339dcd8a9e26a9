/*
 * Checks the rules for filling in an inspection, by calling the functions on plain objects and
 * comparing the form they return. It covers which type a chosen car opens, what survives a change
 * of type, and how photos and damage affect a part.
 */
import { expect, test } from 'vitest'
import { lerConfigDaFrota, lerVeiculo } from '../regras/veiculo'
import { finalidadeVazia, vistoriaEmBranco } from '../regras/vistoria'
import type { TipoDeVistoria } from '../tipos'
import { escolherVeiculoDaVistoria, juntarFotoDaParte, mudarParte, trocarTipoDaVistoria } from './preencher'

/**
 * The cases below need this configuration to hold models with the ids 'moto' and 'mensal'.
 */
const config = lerConfigDaFrota(null)
const livre = { veiculo: lerVeiculo({ placa: 'ABC1D23' }, 'livre'), anterior: null }
/**
 * A last inspection of type 'Retirada' is what puts the car in use.
 */
const naRua = { ...livre, veiculo: lerVeiculo({ ultimaVistoria: { id: 'r', tipo: 'Retirada' } }, 'na-rua') }
/**
 * Starts with a purpose already set, so a case can tell whether it was kept or dropped.
 */
const aberta = (tipo: TipoDeVistoria) => ({ ...vistoriaEmBranco(tipo), finalidade: finalidadeVazia('rota') })

test.each([
  ['um carro na rua abre a devolução, sem a finalidade', 'Retirada', naRua, '', 'Devolução', null],
  ['um carro livre abre a retirada', 'Devolução', livre, '', 'Retirada', 'rota'],
  ['a mensal continua mensal', 'Mensal', naRua, '', 'Mensal', null],
  ['com o modelo dito, o tipo não muda', 'Retirada', naRua, 'moto', 'Retirada', 'rota'],
] as const)('escolhido o carro: %s', (_, tipo, carro, modeloId, fica, finalidade) => {
  const form = escolherVeiculoDaVistoria(aberta(tipo), carro, config, modeloId)
  expect([form.tipo, form.finalidade?.tipo ?? null]).toEqual([fica, finalidade])
  if (modeloId) expect(form.modeloId).toBe(modeloId)
})

test('trocar de retirada para devolução guarda as partes; para a mensal, recomeça pelo modelo dela', () => {
  const escolhida = escolherVeiculoDaVistoria({ ...aberta('Retirada'), observacoes: 'Pneu novo' }, livre, config)
  const conferida = mudarParte(escolhida, 'capo', { situacao: 'ok' })
  // Between these two types the form is copied, so the checked part stays and only the purpose
  // goes.
  const devolucao = trocarTipoDaVistoria(conferida, 'Devolução', livre, config)
  expect(devolucao).toMatchObject({ partes: { capo: { situacao: 'ok' } }, finalidade: null })
  const mensal = trocarTipoDaVistoria(conferida, 'Mensal', livre, config)
  expect(mensal).toMatchObject({ modeloId: 'mensal', partes: {}, observacoes: 'Pneu novo' })
})

test('a primeira foto de uma parte diz que ela tem avaria, e desfazê-lo larga o que só a avaria tem', () => {
  const comFoto = juntarFotoDaParte(aberta('Retirada'), 'capo', 'a.jpg', [1, 1, 0])
  expect(comFoto.partes.capo).toMatchObject({ situacao: 'avaria', fotos: ['a.jpg'], ponto: [1, 1, 0] })
  // Going back to 'ok' drops both 'amassado' and the point [1, 1, 0]; the photo remains.
  const semAvaria = mudarParte(mudarParte(comFoto, 'capo', { avarias: ['amassado'] }), 'capo', { situacao: 'ok' })
  expect(semAvaria.partes.capo).toEqual({ situacao: 'ok', avarias: [], observacao: '', fotos: ['a.jpg'] })
})
