import { expect, test } from 'vitest'
import { carrosPorDevolver, fraseDosCarros } from './bensEmPosse'

test('de quem sai cobra-se o carro que a conta dele levou, e não o que já devolveu nem o de um colega', () => {
  const carro = (placa: string, tipo: string, motoristaUid: string) => ({
    placa,
    ultimaVistoria: { tipo, motoristaUid },
  })
  const carros = [
    carro('RIO2A18', 'Retirada', 'davi'),
    carro('RIO3B20', 'Devolução', 'davi'),
    carro('RIO4C22', 'Retirada', 'ana'),
    { placa: 'RIO5D24', ultimaVistoria: null },
  ]
  const placas = carrosPorDevolver(carros, [{ id: 'davi' }])
  expect(fraseDosCarros('Davi', placas)).toBe(
    'Davi ainda tem consigo o veículo RIO2A18. Registre a devolução na Frota.',
  )
  expect(fraseDosCarros('Davi', carrosPorDevolver(carros, []))).toBe('')
})
