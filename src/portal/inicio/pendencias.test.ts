/*
 * Checks which to-dos come out of `pendenciasDaPessoa` for missed punches and for papers already
 * sent. Each case starts from empty sources and fills in only those it needs. Titles are compared
 * as whole lists, so order counts too.
 */
import { expect, test } from 'vitest'
import { destinoDaPendencia } from '../moldura/destinoDaPendencia'
import type { PedidoDoPortal } from '../pedidos/tipos'
import type { DiaDoPonto } from '../ponto/pontoDoMes'
import { pendenciasDaPessoa } from './pendencias'

const NADA = {
  pedidos: null,
  paraAssinar: null,
  publicados: null,
  materiais: null,
  validades: [],
  papeis: null,
  diasParaOlhar: null,
}

test.each([
  [['2026-12-01'], 'Faltou uma batida em 01/12/2026', 'pedir/ponto_esquecido?dia=2026-12-01'],
  [['2026-12-01', '2026-12-03'], 'Faltaram batidas em 2 dias', 'pedir/ponto_esquecido'],
])('a batida que faltou em %j abre o pedido já com o dia, se for só um', (dias, titulo, caminho) => {
  // One day gives a title with the date and a link carrying `dia`; two days give a count and the
  // bare link.
  const [pendencia] = pendenciasDaPessoa({ ...NADA, diasParaOlhar: dias.map(dia => ({ dia }) as DiaDoPonto) })
  expect([pendencia!.titulo, destinoDaPendencia(pendencia!)]).toEqual([titulo, caminho])
})

const CNV = 'Carteira Nacional de Vigilante (CNV)'
const RG = 'Documento de identidade'
const daPessoa = [{ lado: 'pessoa' }]

// Only an open request with a file from the person's side hides the paper. A `resolvido` request,
// or one where only the company attached something, leaves both to-dos.
test.each([
  ['do início', RG, 'enviado', daPessoa, [CNV]],
  ['de "O que falta entregar"', `Entregar: ${RG}`, 'em_analise', daPessoa, [CNV]],
  ['de "Falta na sua ficha"', `Minha ficha: ${RG}`, 'enviado', daPessoa, [CNV]],
  ['da validade', `${CNV}: mandar a nova`, 'recebido', daPessoa, [RG]],
  ['do início, e a empresa já o encerrou', RG, 'resolvido', daPessoa, [CNV, RG]],
  ['do início, e ainda só perguntou', RG, 'enviado', [{ lado: 'empresa' }], [CNV, RG]],
])('a quem mandou um papel a partir %s', (_, sobre, estado, anexos, pedidos) => {
  const papel = { porque: '', validade: null, situacao: 'falta' } as const
  // CNV is in both sources but must show once, as an expiry.
  const fazer = pendenciasDaPessoa({
    ...NADA,
    pedidos: [{ id: 'p', tipo: 'duvida', estado, dados: { sobre }, anexos } as unknown as PedidoDoPortal],
    validades: [{ papel: 'cnv', oQue: CNV, validade: '2026-12-01', situacao: 'vencida', texto: '' }],
    papeis: [
      { ...papel, tipo: 'cnv', papel: CNV },
      { ...papel, tipo: 'identidade', papel: RG },
    ],
  })
  expect(fazer.map(({ titulo }) => titulo)).toEqual(pedidos)
})
