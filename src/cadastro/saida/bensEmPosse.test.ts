/*
 * Checks which cars are claimed from a person who leaves, and the sentence that lists them.
 */
import { expect, test } from 'vitest'
import { carrosPorDevolver, fraseDosCarros } from './bensEmPosse'

test('de quem sai cobra-se o carro que a conta dele levou, e não o que já devolveu nem o de um colega', () => {
  const carro = (placa: string, tipo: string, motoristaUid: string, funcionarioId?: string) => ({
    placa,
    ultimaVistoria: { tipo, motoristaUid, funcionarioId },
  })
  // Only two match: RIO2A18 through the account and RIO6E26 through the record id. The others were
  // returned, belong to Ana, have no inspection or are inactive.
  const carros = [
    carro('RIO2A18', 'Retirada', 'davi'),
    carro('RIO3B20', 'Devolução', 'davi'),
    carro('RIO4C22', 'Retirada', 'ana'),
    { placa: 'RIO5D24', ultimaVistoria: null },
    carro('RIO6E26', 'Retirada', 'telefone-do-posto', 'ficha-do-davi'),
    carro('RIO7F28', 'Retirada', 'telefone-do-posto', 'ficha-da-ana'),
    { ...carro('RIO8G30', 'Retirada', 'davi'), situacao: 'inativo' },
  ]
  const placas = carrosPorDevolver(carros, [{ id: 'davi' }], 'ficha-do-davi')
  expect(fraseDosCarros('Davi', placas)).toBe(
    'Davi ainda tem consigo os veículos RIO2A18 e RIO6E26. Registre a devolução na Frota.',
  )
  // With no accounts and an unrelated record id nothing matches, so the phrase is empty.
  expect(fraseDosCarros('Davi', carrosPorDevolver(carros, [], 'outra'))).toBe('')
})
