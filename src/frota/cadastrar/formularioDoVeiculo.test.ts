import { expect, test } from 'vitest'
import { lerVeiculo } from '../regras/veiculo'
import { formularioDoVeiculo, veiculoAGravar } from './formularioDoVeiculo'

test('os litros do tanque e os km por litro ficam como se digitaram', () => {
  const form = { ...formularioDoVeiculo(null), placa: 'ABC1D23', tanqueLitros: '48,5' }
  form.consumo.gasolina = { cidade: '10,2', estrada: '13' }
  const lugares = { postos: [], clientes: [], contratos: [] }
  const veiculo = lerVeiculo(veiculoAGravar(form, null, lugares, { nome: 'Ana', escolhePessoas: false }), 'c')
  expect(veiculo.tanqueLitros).toBe(48.5)
  expect(veiculo.consumoPrevisto.porCombustivel.gasolina).toEqual({ cidade: 10.2, estrada: 13 })
  expect(formularioDoVeiculo(veiculo).tanqueLitros).toBe('48,5')
})
