import { expect, test } from 'vitest'
import { sha256Hex } from '@/data/texto/sha256'
import type { ArquivoDoPedido, CabecalhoDoPedido } from '../../pedidos/tipos'
import { arquivoEnviado } from './arquivoEnviado'
import { lerRetornoDaVr, ligarRecusasAsPessoas } from './retornoDaVr'

const CNPJ = '11222333000181'
const ana = { cpf: '52998224725' }
const bia = { cpf: '11144477735' }
const arquivo = (locais: number) =>
  ['00', ...Array(locais).fill('10'), ...[ana, bia].map(({ cpf }) => `30${CNPJ}${cpf}`), '99', ''].join('\r\n')
const gerado = (hora: string, resto: Partial<ArquivoDoPedido>) =>
  ({ tradutor: 'vr', em: `2026-06-01T${hora}:00.000Z`, hash: 'outro', ...resto }) as ArquivoDoPedido

/** Hoje a empresa tem três locais de entrega: Ana vai na linha 5. */
async function naLinha4(arquivos: ArquivoDoPedido[], respondidoEm = '') {
  const pedido = { aprovadoEm: '2026-06-01T09:00:00.000Z', arquivos } as CabecalhoDoPedido
  // The sequencial sits after 2 + 14 + 14 characters, at index 30.
  const retorno = lerRetornoDaVr(`00${CNPJ}${respondidoEm}\n01${CNPJ}${CNPJ}000000004 Data de nascimento inválida`)
  const enviado = await arquivoEnviado({ pedido, tradutorId: 'vr', retorno, refazer: () => arquivo(3) })
  return ligarRecusasAsPessoas(retorno, [ana, bia], enviado)[0]?.naLinhaDoArquivo?.pessoa
}

test('a recusa é de quem estava naquela linha do arquivo enviado, e não do que os dados de hoje dariam', async () => {
  const comUmLocal = gerado('12:00', { linhaDaPrimeiraPessoa: 3 })
  const comDois = gerado('14:00', { linhaDaPrimeiraPessoa: 4 })
  expect(await naLinha4([comUmLocal])).toBe(bia)
  expect(await naLinha4([comUmLocal, comDois])).toBe(ana)
  // Às 10h de São Paulo, só o primeiro existia.
  expect(await naLinha4([comUmLocal, comDois], '20260601100000')).toBe(bia)
})

test('do arquivo antigo, que não diz onde começam as pessoas, só se conta a linha se nada mudou', async () => {
  // The hash 'outro' can't match the rebuilt text, so no line is trusted and no person is found.
  expect(await naLinha4([gerado('12:00', {})])).toBeUndefined()
  const semMudanca = { em: '2026-06-01T12:00:00.000Z', hash: await sha256Hex(arquivo(2)) }
  const pedido = { aprovadoEm: '2026-06-01', arquivos: [gerado('12:00', semMudanca)] } as CabecalhoDoPedido
  const retorno = lerRetornoDaVr(`00${CNPJ}`)
  expect(await arquivoEnviado({ pedido, tradutorId: 'vr', retorno, refazer: () => arquivo(2) })).toBe(arquivo(2))
})
