import { expect, test } from 'vitest'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Instrumento } from '@/convencoes/instrumentos'
import { convencao, ligadas, SINDICATOS } from '@/convencoes/regua/paraTestes'
import { sindicatoPelaRegua } from './sindicatoPelaRegua'

test('a admissão leva o sindicato da convenção que a empresa seguia nesse dia', () => {
  const { anexos } = convencao('c')
  const ateMaio = (valor: unknown) => [{ campo: 'anexos', ate: '2026-05-31', valor }]
  const instrumentos: Instrumento[] = [
    convencao('velha', { dataBaseMes: 1, anexos: [], anteriores: ateMaio(anexos) }),
    convencao('nova', { dataBaseMes: 5, anteriores: ateMaio([]) }),
  ]
  const pedido = {
    config: { ...PARAMETROS_DO_DP_PADRAO, ...ligadas() },
    regua: { sindicatos: SINDICATOS, instrumentos },
    pessoa: { cargo: 'Vigilante', empresaId: 'e1' },
    posto: null,
  }
  expect(['2026-05-31', '2026-06-01'].map(dia => sindicatoPelaRegua(pedido, dia)?.dtBase)).toEqual([1, 5])
})
