/*
 * Runs fichasDeQuemSaiu over a small staff list in which only two of the six records belong to
 * someone who has left.
 */
import { expect, test } from 'vitest'
import { fichasDeQuemSaiu } from './quemSaiuDaEmpresa'

test('saiu da empresa quem passou do último dia, e não quem só mudou de contrato ou nem chegou a entrar', () => {
  const ficha = (id: string, resto: object) => ({
    id,
    nome: id,
    dataNasc: '1990-01-02',
    status: 'Ativo' as const,
    ...resto,
  })
  const saiu = { desligamentoEm: '2024-05-31' }
  // 'mudou' is excused by 'mudou-para', the same name in capitals with the same birth date. 'xará'
  // shares the name but was born in 1970, so that open record does not excuse it.
  const quadro = [
    ficha('saiu', saiu),
    ficha('mudou', { nome: 'Ana Dias', ...saiu }),
    ficha('mudou-para', { nome: 'ANA DIAS' }),
    ficha('xará', { nome: 'Ana Dias', dataNasc: '1970-01-02', ...saiu }),
    ficha('nem entrou', { contratacaoCancelada: true }),
    ficha('sai depois', { desligamentoEm: '2999-12-31' }),
  ]
  expect([...fichasDeQuemSaiu(quadro)]).toEqual(['saiu', 'xará'])
})
