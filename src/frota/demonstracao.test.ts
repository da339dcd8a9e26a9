import { demonstracaoDe } from '@ferramentas/base/demonstracaoGuardada'
import { expect, test } from 'vitest'
import { lerVistoria } from './regras/vistoria'
import { montarUsos } from './usos/usos'

test('ninguém anda com dois carros ao mesmo tempo', async () => {
  const vistorias = (await demonstracaoDe('2026-12-31')).flatMap(({ colecao, id, dados }) =>
    colecao === 'vistorias' ? lerVistoria(dados, id) : [],
  )
  const usos = montarUsos(vistorias, []).flatMap(({ retirada, devolucao }) =>
    retirada ? { quem: retirada.motoristaUid, de: retirada.em, ate: devolucao?.em ?? retirada.em } : [],
  )
  expect(usos.length).toBeGreaterThan(300)
  const comDois = usos.filter((um, i) =>
    usos.some((outro, j) => i !== j && outro.quem === um.quem && outro.de <= um.ate && um.de <= outro.ate),
  )
  expect(comDois).toEqual([])
})
