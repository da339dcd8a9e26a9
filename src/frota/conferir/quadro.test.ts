/*
 * Fixes the order and the counts of the fleet board, then who may decide on a pending inspection.
 * Cars and inspections go through the real readers, so each case states only the fields that
 * matter to it.
 */
import { expect, it } from 'vitest'
import type { Ator } from '@/sessao/permissoes/ator'
import { lerConfigDaFrota, lerVeiculo } from '../regras/veiculo'
import { lerVistoria } from '../regras/vistoria'
import { contagemDoQuadro, podeDecidir, quadroDaFrota } from './quadro'

/**
 * A last inspection of type 'Retirada' is what puts the car in use.
 */
const comAna = { ultimaVistoria: { id: 'r1', tipo: 'Retirada', em: '2026-06-09T10:00:00Z', motoristaUid: 'ana' } }
const carro = (placa: string, dados: object = {}) => lerVeiculo(dados, placa)

it('a frota agora: na rua, à espera de baixa, livres e fora de uso', () => {
  const volta = lerVistoria({ tipo: 'Devolução', veiculoId: 'C' }, 'd1')
  const quadro = quadroDaFrota(
    [carro('A', { situacao: 'inativo' }), carro('B', { postoId: 'p' }), carro('C'), carro('D', comAna), carro('E')],
    new Map([
      ['C', volta],
      // De antes de o carro sair de novo.
      ['D', volta],
    ]),
  )
  // D is in use, so the old return in the map is ignored; C waits; B and E are free and keep their
  // input order; A is inactive and goes last.
  expect(quadro.map(({ veiculo }) => veiculo.id).join('')).toBe('DCBEA')
  // E is free, B is at a post, C waits and D is out. A enters no count.
  expect(contagemDoQuadro(quadro)).toEqual(['1 disponível', '1 alocado em posto', '1 aguardando baixa', '1 em uso'])
  expect(contagemDoQuadro([])).toEqual(['0 disponíveis', '0 em uso'])
  const naOficina = carro('F', { manutencao: { abertas: 1 } })
  expect(contagemDoQuadro(quadroDaFrota([naOficina, carro('G')], new Map()))).toEqual([
    '1 disponível',
    '1 em manutenção',
    '0 em uso',
  ])
})

it('decide quem é responsável pelo carro; a própria vistoria, só com o direito', () => {
  const config = lerConfigDaFrota({ recebedoresUids: ['ana'] })
  const ana = { uid: 'ana', role: 'Operacional', papeis: ['Operacional'], isSuperAdmin: false } as unknown as Ator
  const pendente = (motoristaUid: string, status = 'Pendente') => lerVistoria({ motoristaUid, status }, 'v')
  expect(podeDecidir(ana, pendente('bia'), undefined, config)).toBe(true)
  expect(podeDecidir(ana, pendente('bia', 'Aprovada'), undefined, config)).toBe(false)
  // The car's own list names only caio, and it prevails over the fleet list where ana appears.
  expect(podeDecidir(ana, pendente('bia'), carro('A', { recebedoresUids: ['caio'] }), config)).toBe(false)
  // Being responsible is not enough for one's own inspection; the separate right added below is
  // what changes the answer.
  expect(podeDecidir(ana, pendente('ana'), undefined, config)).toBe(false)
  const comODireito = { ...ana, acoesProprias: { frotaBaixaPropria: true } } as Ator
  expect(podeDecidir(comODireito, pendente('ana'), undefined, config)).toBe(true)
})
