/*
 * Checks the printed escort report, both as whole sections and as a finished body. Each test
 * builds a partial mission, passes it through normalizarEscolta by way of dados, renders it, and
 * compares either the visible text or the raw HTML. The same data is often rendered twice, with
 * paraOCliente on and off, to pin down what differs between the client's copy and the company's.
 */
import { expect, test } from 'vitest'
import { assinaturaDeExemplo } from '@/data/demonstracao/foto'
import { normalizarEscolta } from '../normalizar'
import {
  baixaNoPapel,
  type DadosDoRelatorio,
  guarnicaoReduzidaNoPapel,
  liberacoesNoPapel,
  relatorioDaEscolta,
  rostosNoPapel,
} from './relatorioDaEscolta'

const PNG = assinaturaDeExemplo('Ana')
/**
 * Tags become spaces rather than nothing, so that the text of neighbouring cells does not run
 * together; runs of spaces are then collapsed.
 */
const texto = (html: string) =>
  html
    .replace(/<[^>]+>/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()
/**
 * Fields given in mais replace the defaults whole, while the mission's own fields go through
 * normalization first.
 */
const dados = (escolta: object, mais: Partial<DadosDoRelatorio> = {}): DadosDoRelatorio => ({
  escolta: normalizarEscolta({ codigo: 'ESC-1', ...escolta }, 'e'),
  eventos: [],
  alertas: [],
  trilha: [],
  paraOCliente: false,
  fotosDosRostos: {},
  marca: { empresa: 'Atalaia', cor: '#123456', logoDataUrl: null, sublinha: null },
  ...mais,
})
const rosto = (funcionarioId: string, em = '') => ({ funcionarioId, nome: funcionarioId, em, distancia: 0.314 })

test('os rostos da saída: uma frase para o cliente, a distância de cada um para a empresa, e só a foto que abre', () => {
  const doCliente = (...rostosNoInicio: object[]) =>
    texto(rostosNoPapel(dados({ rostosNoInicio }, { paraOCliente: true })))
  // 13:05 UTC is printed as 10:05, so the expected text depends on the calendar's fixed time zone.
  expect(doCliente(rosto('Ana', '2026-04-10T13:05:00Z'))).toBe(
    'A saída foi confirmada pelo rosto de 1 integrante da equipe às 10:05.',
  )
  // An empty em gives no instant, so the sentence ends without a time.
  expect(doCliente(rosto('Ana'), rosto('Bia'))).toBe('A saída foi confirmada pelo rosto de 2 integrantes da equipe.')
  const comFoto = { rostosNoInicio: [rosto('Ana'), rosto('Bia')], fotoDoRostoNoRelatorio: true }
  const fotosDosRostos = { Ana: 'orgs/a/escoltas/u/e/rosto.jpg', Bia: 'https://fotos.example/bia.jpg' }
  const html = rostosNoPapel(dados(comFoto, { fotosDosRostos }))
  // Ana's photo is a bare storage path and is left out; Bia's https address is the one image
  // expected.
  expect(html.match(/<img src="[^"]+/g)).toEqual(['<img src="https://fotos.example/bia.jpg'])
  expect(texto(html)).toContain('0,31')
})

test('a baixa: quem falta dar, a da empresa em poucas palavras ao cliente, e a do cliente com a assinatura', () => {
  const baixa = (escolta: object, paraOCliente = false) => texto(baixaNoPapel(dados(escolta, { paraOCliente })))
  expect(baixa({ status: 'em_rota' })).toBe('A baixa só é dada depois da entrega.')
  expect(baixa({ status: 'entregue', baixaPeloCliente: true })).toContain('aguardando o cliente pelo link')
  const daEmpresa = { baixa: { por: 'empresa', nome: 'Rui', em: '2026-04-10T13:05:00Z' } }
  expect(baixa(daEmpresa, true)).toBe('Baixa dada pela empresa em 10/04 10:05.')
  // relatorioEnviado is not set here, which must read as not sent.
  expect(baixa(daEmpresa)).toContain('Pela própria empresa não enviado')
  const doCliente = { baixa: { por: 'cliente', nome: '<b>Rui</b>', documento: '12', assinaturaPng: PNG } }
  const html = baixaNoPapel(dados(doCliente, { paraOCliente: true }))
  expect(html).toContain(`src="${PNG}"`)
  // A name typed with markup must come out escaped.
  expect(html).not.toContain('<b>Rui</b>')
})

test('cada termo leva o texto que se assinou, ou o de hoje; ao cliente não vai nenhum', () => {
  const liberacao = { funcionarioId: 'f', nome: 'Ana', chaves: ['cnv', 'curso'], lancarAte: '10/04/2026' }
  const escolta = { liberacoes: [liberacao], guarnicaoReduzida: { porNome: 'Rui', em: 'x', termo: 'Assino assim.' } }
  const termo = texto(liberacoesNoPapel(dados(escolta).escolta))
  // The three dashes are the missing name, the missing instant, and a lancarAte that is not an ISO
  // day.
  expect(termo).toContain(
    'Ana CNV e curso de escolta — — — Termo de responsabilidade: Declaro que conferi pessoalmente',
  )
  expect(termo).toContain('Quem liberou assinatura não gravada')
  expect(texto(guarnicaoReduzidaNoPapel(dados(escolta).escolta))).toContain('Assino assim.')
  expect(relatorioDaEscolta(dados(escolta)).corpo).toContain('Assino assim.')
  expect(relatorioDaEscolta(dados(escolta, { paraOCliente: true })).corpo).not.toContain('Termo de responsabilidade')
})
