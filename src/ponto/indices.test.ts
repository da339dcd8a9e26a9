/*
 * Plans, without running it, the query for the latest punch of an owner against the indexes
 * declared in acesso.
 */
import type { ConsultaCrua } from '@nuvem/comum/consulta'
import { planejar } from '@nuvem/servidor/armazem/plano'
import { expect, test } from 'vitest'
import { acesso } from './acesso'

const indices = acesso.pontos!.indices!.map((campos, numero) => ({ numero, campos }))

test.each([
  ['funcionarioId', 'data'],
  ['postoId', 'data'],
  ['dispositivoId', 'nsr'],
])('a última batida por %s e %s se acha sem ler as outras', (dono, ordem) => {
  const ultima: ConsultaCrua = {
    colecao: 'orgs/alfa/pontos',
    filtros: [[dono, '==', 'x']],
    ordem: [[ordem, 'desc']],
    limite: 1,
  }
  // An index has to cover both the equality and the order: no sorting afterwards, and no filter
  // left to check row by row.
  expect(planejar(ultima, indices)).toMatchObject({ emOrdem: true, restantes: [] })
})
