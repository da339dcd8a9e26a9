import { expect, test } from 'vitest'
import { Lote } from '../servidor/banco'
import type { NoDia } from './colecoes'

test('o que não é de uma coleção, ou lá é de outra espécie, não compila em gravação nenhuma', () => {
  const raiz: string = 'orgs/alfa'
  const qualquer: string = `${raiz}/despesas/d`
  const eraAssim: NoDia<{ nome: string }> = { nome: 'Ana' }
  const lote = new Lote()
    .criar(`${raiz}/despesas/d`, { descricao: 'Luz', valorCentavos: 150_00, criadoEm: new Date(), valeDesde: 'sempre' })
    .atualizar(`orgs/alfa/funcionarios/f`, { 'esocial.categoria': '101', nome: null })
    .gravar(`${raiz}/despesas/d/itens/i`, { deDentro: true })
    .mesclar(qualquer, { valorCentavo: 1 })
    .mesclar(`${raiz}/config/dp`, { margemAlvoPct: 12 })
    // @ts-expect-error o campo de "config/dp" é "margemAlvoPct"
    .mesclar(`${raiz}/config/dp`, { margemAlvo: 12 })
    // @ts-expect-error o campo é "valorCentavos"
    .gravar(`${raiz}/despesas/d`, { valorCentavo: 150_00 })
    // @ts-expect-error centavos são um número
    .mesclar(`orgs/alfa/despesas/d`, { valorCentavos: '150,00' })
    // @ts-expect-error o mapa é "esocial"
    .atualizar(`${raiz}/funcionarios/f`, { 'eSocial.categoria': '101' })
    // @ts-expect-error só quem atualiza alcança dentro de um mapa
    .gravar(`${raiz}/funcionarios/f`, { 'esocial.categoria': '101' })
    // @ts-expect-error como era num dia, um registro serve para julgar, e não para gravar
    .mesclar(`${raiz}/funcionarios/f`, { ...eraAssim, matricula: '1' })
  expect(lote.escritas).toHaveLength(11)
})
