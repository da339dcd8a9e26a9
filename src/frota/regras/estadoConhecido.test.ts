/*
 * Checks that what is known of a car does not depend on the order in which its vistorias arrive.
 * One test folds the same three records through estadoDepoisDe in several orders; the other lays a
 * phone's own vistorias over the summary from the server.
 */
import { expect, it } from 'vitest'
import { comAsVistorias } from './entradaDaVistoria'
import { estadoDepoisDe } from './estadoConhecido'
import { lerVeiculo } from './veiculo'
import { lerVistoria } from './vistoria'

const avaria = { situacao: 'avaria', avarias: ['amassado'], fotos: ['a.jpg'] }
const ok = { situacao: 'ok' }
const feita = (dia: number, dados: object) => lerVistoria({ em: `2026-06-0${dia}T12:00:00.000Z`, ...dados }, `v${dia}`)

it('a avaria fica até alguém conferir a parte de novo, cheguem as vistorias na ordem que chegarem', () => {
  const vistorias = [
    feita(1, { km: 100, partes: { capo: avaria, teto: avaria }, itens: {} }),
    feita(2, { km: 200, partes: { capo: ok } }),
    feita(3, { partes: { vigia: ok }, itensDoVeiculo: { chave: 'falta' } }),
  ]
  // The last order delivers the first vistoria late and then again, so a repeat must not bring
  // back the damage on the capo.
  for (const ordem of [
    [0, 1, 2],
    [2, 1, 0],
    [1, 0, 2, 0],
  ]) {
    const { anterior } = ordem.reduce<ReturnType<typeof estadoDepoisDe> | null>(
      (estado, qual) => estadoDepoisDe(vistorias[qual]!, estado),
      null,
    )!
    // v3 has no km, so the 200 of v2 stays.
    expect(anterior).toMatchObject({ id: 'v3', km: 200, itensDoVeiculo: { chave: 'falta' } })
    // The capo was found ok on day 2; nobody looked at the teto again.
    expect(Object.keys(anterior.partes)).toEqual(['teto'])
    expect(anterior.partes.teto?.fotos).toEqual([])
  }
})

it('o telefone sem sinal põe as suas vistorias por cima do resumo do servidor', () => {
  const veiculo = lerVeiculo({ kmAtual: 50, kmAtualEm: '2026-06-01T00:00:00.000Z' }, 'v')
  const saiu = feita(2, { tipo: 'Retirada', km: 60 })
  // The newest record with the highest km, but refused: neither its 999 nor its Mensal may reach
  // the result.
  const recusada = feita(3, { tipo: 'Mensal', km: 999, status: 'Reprovada' })
  expect(comAsVistorias(veiculo, [recusada, saiu])).toMatchObject({
    kmAtual: 60,
    ultimaVistoria: { id: 'v2' },
    ultimaMensal: null,
  })
})
