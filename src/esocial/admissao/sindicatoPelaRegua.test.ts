/*
 * Checks which union sindicatoPelaRegua names for a person on a given day. The table asks on 20
 * January 2027, when the conventions have lapsed or the first has not yet begun; the last test
 * asks on two neighbouring days around a change in the instruments' own data.
 */
import { expect, test } from 'vitest'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Instrumento } from '@/convencoes/instrumentos'
import { acordo, convencao, ligadas, SINDICATOS, versoes } from '@/convencoes/regua/paraTestes'
import { sindicatoPelaRegua } from './sindicatoPelaRegua'

const [ESTADO, OUTRO, DOS_PORTEIROS] = ['11222333000181', '11444777000161', '99888777000100']
/**
 * The added unions copy the first of SINDICATOS and use the CNPJ as id too, so an instrument can
 * point to one by its CNPJ.
 */
const sindicatos = [
  ...SINDICATOS,
  ...[OUTRO, DOS_PORTEIROS].map(cnpj => ({ ...SINDICATOS[0]!, id: cnpj, nome: cnpj, cnpj })),
]
const ATE_DEZEMBRO = convencao('a')
const doOutro = { sindicatoLaboralId: OUTRO, dataBaseMes: 1 }
/**
 * Without an instrument the exception carries voltaARegua, which ends an earlier one: in the
 * table, 'b' holds from March 2026 until the return to the rule on 10 January 2027.
 */
const excecao = (desde: string, instrumentoId: string | null) => ({
  ...{ desde, instrumentoId, motivo: 'parecer', por: 'DP', em: '' },
  ...(!instrumentoId && { voltaARegua: true as const }),
})

// As convenções acabam a 31 de dezembro de 2026, e as novas só se assinam em março.
test.each<[string, Instrumento[], string | null, object?]>([
  ['a que acabou', [ATE_DEZEMBRO], ESTADO],
  ['a que acabou há anos', [convencao('a', { versoes: versoes({}, { vigenteAte: '2026-01-31' }) })], ESTADO],
  [
    'a que acabou por último',
    [convencao('a', { versoes: versoes({}, { vigenteAte: '2026-06-30' }) }), convencao('b', doOutro)],
    OUTRO,
  ],
  [
    'de duas, a que o posto escolheu',
    [ATE_DEZEMBRO, convencao('b', { ...doOutro, postosQueEscolheram: ['p'] })],
    OUTRO,
  ],
  ['de duas, sem que o posto escolhesse', [ATE_DEZEMBRO, convencao('b', doOutro)], null],
  ['o acordo que acabou com ela', [ATE_DEZEMBRO, { ...acordo('x'), ...doOutro }], OUTRO],
  [
    'a da função de agora',
    [ATE_DEZEMBRO, convencao('p', { sindicatoLaboralId: DOS_PORTEIROS, categoria: 'Portaria' })],
    DOS_PORTEIROS,
    { cargo: 'Porteiro' },
  ],
  [
    'a do lugar, de quem deixou uma exceção em janeiro',
    [ATE_DEZEMBRO, convencao('b', { ...doOutro, anexos: [] })],
    ESTADO,
    { enquadramentoSindical: [excecao('2026-03-01', 'b'), excecao('2027-01-10', null)] },
  ],
  [
    'nenhuma, antes da primeira',
    [convencao('a', { versoes: versoes({}, { vigenteDe: '2027-03-15', vigenteAte: '2027-12-31' }) })],
    null,
  ],
])(
  'enquanto a convenção nova não se assina, o governo ouve o sindicato de antes: %s',
  (_, instrumentos, cnpj, ficha) => {
    // The case's own fields are spread last, so 'Porteiro' replaces 'Vigilante' and brings in the
    // 'Portaria' category from the config. The post's id 'p' is the one postosQueEscolheram refers
    // to.
    const pedido = {
      config: {
        ...PARAMETROS_DO_DP_PADRAO,
        ...ligadas(),
        cargos: [{ nome: 'Porteiro', categoriaSindical: 'Portaria' }],
      },
      regua: { sindicatos, instrumentos },
      pessoa: { cargo: 'Vigilante', empresaId: 'e1', ...ficha },
      posto: { id: 'p', uf: 'RJ', municipio: 'Rio de Janeiro' },
    }
    // A null in the table stands for an answer whose cnpj is null. No answer at all would give
    // undefined here, and toBe(null) would fail.
    expect(sindicatoPelaRegua(pedido, '2027-01-20')?.cnpj).toBe(cnpj)
  },
)

test('a admissão leva o sindicato da convenção que a empresa seguia nesse dia', () => {
  const { anexos } = convencao('c')
  // The value the annexes had up to 31 May. 'velha' had them until then and has none now; 'nova'
  // is the reverse, so the two trade places on 1 June.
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
  // The base month tells which convention answered: 1 from 'velha' on the last day of May, 5 from
  // 'nova' the day after.
  expect(['2026-05-31', '2026-06-01'].map(dia => sindicatoPelaRegua(pedido, dia)?.dtBase)).toEqual([1, 5])
})
