/*
 * Checks the two halves of a benefit exception: the message that stops a save, and the shape that
 * is stored. In the table, a null third column means the draft is accepted; otherwise it is a
 * fragment the message must contain.
 */
import { expect, test } from 'vitest'
import { conferirExcecaoDeBeneficio, excecaoParaGravar } from './excecao'

const CERTA = { de: '2026-05', motivo: 'mora longe do posto', vtValorDiaCentavos: 1500 }

// The short reason `' longe    '` has ten characters with its spaces and five without, so it fails
// only if trimming comes before counting.
test.each([
  ['vazia', {}, null],
  ['certa', CERTA, null],
  ['de um mês só', { ...CERTA, ate: '2026-05' }, null],
  ['com zero, que também é valor', { ...CERTA, vtValorDiaCentavos: 0 }, null],
  ['só com motivo', { motivo: 'mora longe do posto' }, 'pelo menos um valor'],
  ['com a unidade do VA sem o valor', { ...CERTA, vaUnidade: 'dia' as const }, '"VA é por"'],
  ['sem o mês', { ...CERTA, de: '05/202' }, 'a partir de que mês'],
  ['com o fim antes', { ...CERTA, ate: '2026-04' }, 'antes do inicial'],
  ['com motivo curto', { ...CERTA, motivo: ' longe    ' }, 'pelo menos 10 letras'],
])('exceção %s', (_, excecao, falta) => {
  const mensagem = conferirExcecaoDeBeneficio(excecao)
  if (falta) expect(mensagem).toContain(falta)
  else expect(mensagem).toBeNull()
})

test('guarda números inteiros, e some quando nenhum valor sobra', () => {
  // 12.6 is stored as 13, and the reason loses its outer spaces.
  const guardada = excecaoParaGravar({ ...CERTA, motivo: ' mora longe ', vrCoparticipacaoPct: 12.6 }, 'u1', 'agora')
  expect(guardada).toEqual({
    de: '2026-05',
    motivo: 'mora longe',
    vtValorDiaCentavos: 1500,
    vrCoparticipacaoPct: 13,
    por: 'u1',
    em: 'agora',
  })
  expect(excecaoParaGravar({ de: '2026-05', motivo: 'mora longe do posto' }, 'u1', 'agora')).toBeNull()
})
