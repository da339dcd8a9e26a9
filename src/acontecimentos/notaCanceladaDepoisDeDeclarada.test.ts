/*
 * Runs one correction story along three routes and expects the same money at the end of each.
 * Every case sets up its own company, issues and declares the September invoice, closes the month,
 * then cancels the note, corrects the invoice and issues a new note in October. The database and
 * the test Sefin are shared by the cases, so records are filtered by company and the tax rate is
 * set before each note. The final checks cover the invoice balance, the notes, the September
 * ledger and the declarations of both months.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { afterAll, expect, test } from 'vitest'
import { lancamentosDoMes } from '@/contador/exportar/livroDoMes'
import { lerLivroDoMes } from '@/contador/exportar/servidor/lerLivroDoMes'
import type { Dia, Mes } from '@/data/calendario/dias'
import { fraseDaResposta } from '@/esocial/reinf/chamarReinf'
import { conferirMesDaReinf } from '@/esocial/reinf/conferencia'
import { EMPRESA } from '@/esocial/reinf/paraTestes'
import type { PedidoAReinf } from '@/esocial/reinf/servidor/reinfAcao.funcao'
import type { EventoReinf } from '@/esocial/reinf/tipos'
import { certificadoDeTeste } from '@/esocial/servidor/governo/paraTestes'
import { emitirUmaFatura } from '@/faturamento/emitir/emitirFaturas'
import { acaoDaFatura } from '@/faturamento/fatura/acaoDaFatura'
import type { CamposDaFatura } from '@/faturamento/fatura/correcaoDaFatura'
import { saldoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { registrarAcaoDoMes } from '@/faturamento/fechamento/registrarAcaoDoMes'
import { assinaturaDoIbsCbs, assinaturaDoMunicipio, assinaturaDoServico } from '@/faturamento/fiscal/confirmacoes'
import { lerServicosFiscais } from '@/faturamento/fiscal/lerServicosFiscais'
import { emitirNotaDaFatura, nfseAcao, pedirCancelamentoDaNfse } from '@/faturamento/notas/nfse'
import { abrirSefinDeTeste } from '@/faturamento/notas/servidor/paraTestes'
import type { Fatura, NotaFiscalServico } from '@/faturamento/tipos'
import { abrirCasa } from './paraTestes'

/*
 * A fatura de setembro saiu por 10.000,00 e com a cidade errada. Quando o cliente o diz, em outubro, a nota já foi à Receita e o
 * mês já fechou. Cancela-se a nota e sai outra, de 8.000,00 e da cidade certa: por qualquer dos caminhos, o mesmo dinheiro.
 */

const sefin = await abrirSefinDeTeste()
afterAll(sefin.fechar)
/**
 * The test Sefin must be open first, because its variables are handed to the house here.
 */
const { em, gravar, ler, servidor } = await abrirCasa('2026-09-01', 'Admin', { variaveis: sefin.variaveis })
const { banco, gatilhos } = servidor

const CIDADES = { Niterói: ['3303302', 5], 'São Gonçalo': ['3304904', 2] } as const
const municipios = Object.entries(CIDADES).map(([nome, [ibge, issPct]]) => ({ ibge, nome, uf: 'RJ', issPct }))
/**
 * The signatures below are computed from this catalogue, built from the same municipalities that
 * are saved, so that each confirmation matches the entry it confirms.
 */
const catalogo = lerServicosFiscais({ municipios })
const confirmar = (assinatura: string) => ({ por: 'Marta', porUid: 'marta', em: '2026-01-01', assinatura })
await gravar('config/servicos_fiscais', {
  municipios,
  confirmacoes: {
    ibscbs: confirmar(assinaturaDoIbsCbs(catalogo.ibscbs)),
    ...Object.fromEntries(catalogo.servicos.map(um => [`servico:${um.id}`, confirmar(assinaturaDoServico(um))])),
    ...Object.fromEntries(
      catalogo.municipios.map(um => [`municipio:${um.ibge}`, confirmar(assinaturaDoMunicipio(um))]),
    ),
  },
})

const SETEMBRO: Mes = '2026-09'
const OUTUBRO: Mes = '2026-10'
const MOTIVO = 'O valor e a cidade estavam errados'
const endereco = { cep: '24020-000', logradouro: 'Rua da Praia', numero: '1', bairro: 'Centro', uf: 'RJ' }

const daReinf = noServidor<typeof import('@/esocial/reinf/servidor/reinfAcao.funcao')>('reinfAcao')
const previaDaReinf = noServidor<typeof import('@/esocial/reinf/servidor/previaDaReinf.funcao')>('previaDaReinf')

/** Uma empresa com um contrato em duas cidades, e a fatura de setembro já declarada. */
async function declararSetembro(id: string, cnpj: string) {
  // Ids derive from the company's, for example porto-e0 and ct-e0, so the cases do not overwrite
  // one another.
  const casa = { empresaId: id, clienteId: `porto-${id}`, contratoId: `ct-${id}` }
  const { empresaId, clienteId, contratoId } = casa
  const fiscal = { provedor: 'nacional', ambiente: 'producao', municipioIbge: '3303302', inscricaoMunicipal: '123' }
  const { id: _, ...empresa } = EMPRESA
  em('2026-09-01')
  await gravar(`empresas/${id}`, { ...empresa, cnpj, fiscal, reinf: { ...EMPRESA.reinf, inicio: SETEMBRO } })
  await gravar(`clientes/${clienteId}`, {
    nome: 'Porto',
    cnpj: '11.444.777/0001-61',
    enderecoFiscal: { ...endereco, cidade: 'Niterói', complemento: '' },
  })
  await gravar(`contratos/${contratoId}`, {
    ...{ numero: id, clienteId, empresaId, status: 'Ativo', vigenciaInicio: '2026-09-01', diaVencimento: 10 },
    ...{ valorMensalCentavos: 10_000_00, fiscal: { servicoId: 'vigilancia' } },
    retencoes: { inssRetido: true, inssPct: 11, issRetido: true, issPct: 5 },
  })
  // The length of the city name tells the two posts apart: Niterói gives e0-7 and São Gonçalo
  // e0-11. Another city with 7 or 11 characters would collide.
  for (const municipio of Object.keys(CIDADES))
    await gravar(`postos/${id}-${municipio.length}`, { nome: municipio, clienteId, contratoId, municipio, ...endereco })
  await nfseAcao({ acao: 'enviarCertificado', empresaId, ...certificadoDeTeste(cnpj) })

  // Finds the post by the same length rule. The idempotency key carries only company and value, so
  // 10,000.00 and 8,000.00 are two requests, while a second call at the same value repeats the
  // key.
  async function emitir(cidade: keyof typeof CIDADES, valorCentavos: number, dataVencimento: Dia) {
    const corpo = { clienteId, contratoId, competencia: SETEMBRO, postoId: `${id}-${cidade.length}` }
    const { faturaId, texto } = await emitirUmaFatura({
      tipo: 'avulsa',
      idempotencia: `${id}-de-${valorCentavos}`,
      cobraOMes: true,
      justificativa: 'Conferido com o cliente',
      corpo: { ...corpo, valorCentavos, dataVencimento, status: 'Prevista' },
    })
    // Turns a refusal into an exception with its own text, so a route that ends in emitir fails
    // the same way as one that ends in a rejected action.
    if (!faturaId) throw new Error(texto)
    return faturaId
  }
  async function emitirNota(faturaId: string, issPct: number) {
    // The rate belongs to the shared Sefin, not to the call, so it has to be set before each note:
    // 5 for Niterói, 2 for São Gonçalo.
    sefin.issPct = issPct
    await emitirNotaDaFatura(faturaId)
    await gatilhos.esperar()
  }
  const agirNaReinf = async (acao: 'preparar' | 'enviar' | 'consultar', perApur: Mes) =>
    fraseDaResposta(acao, await daReinf({ acao, empresaId, perApur } as PedidoAReinf))
  // Sets a fresh calculation against the stored events. The collection holds events of all the
  // cases, so those of other companies are dropped before the comparison.
  async function naReinf(perApur: Mes) {
    const { doCnpj, eventos: calculado } = await previaDaReinf({ empresaId, perApur })
    const eventos = (await ler<EventoReinf>('reinf_eventos')).filter(um => um.empresaId === empresaId)
    return conferirMesDaReinf({ ...doCnpj, eventos, perApur, calculado }).linhas
  }

  em('2026-09-30')
  const faturaId = await emitir('Niterói', 10_000_00, '2026-10-10')
  await emitirNota(faturaId, 5)
  em('2026-10-08')
  await daReinf({ acao: 'configurar', empresaId, ambiente: 'falso' })
  // The order matters: an event is prepared before it is sent, and sent before its result can be
  // consulted.
  for (const acao of ['preparar', 'enviar', 'consultar'] as const) await agirNaReinf(acao, SETEMBRO)
  // 11% of INSS on 10,000.00 is 1,100.00. September has to agree here for the later divergence to
  // mean anything.
  expect(await naReinf(SETEMBRO)).toMatchObject([{ situacao: 'confere', receita: { retencaoCentavos: 1_100_00 } }])
  return { ...casa, faturaId, emitir, emitirNota, agirNaReinf, naReinf }
}

type Setembro = Awaited<ReturnType<typeof declararSetembro>>

const corrigir = (faturaId: string, campos: CamposDaFatura) =>
  acaoDaFatura({ acao: 'editar', faturaId, campos, motivo: MOTIVO })
const aCertaDe = ({ empresaId }: Setembro) => ({ postoId: `${empresaId}-${'São Gonçalo'.length}` })

/**
 * Each route returns the id of the invoice that ends up right: a new one after a cancellation, the
 * same one after an edit. The test needs it to issue the second note.
 */
const CAMINHOS: [string, string, (setembro: Setembro) => Promise<string>][] = [
  [
    'cancela-se também a fatura, e emite-se outra',
    '11.222.333/0001-81',
    async ({ faturaId, emitir }) => {
      await acaoDaFatura({ acao: 'cancelar', faturaId, motivo: MOTIVO })
      return emitir('São Gonçalo', 8_000_00, '2026-11-10')
    },
  ],
  [
    'corrige-se a mesma fatura, de uma vez',
    '45.723.174/0001-10',
    async setembro => {
      await corrigir(setembro.faturaId, { ...aCertaDe(setembro), valorCentavos: 8_000_00 })
      return setembro.faturaId
    },
  ],
  [
    'corrige-se primeiro o valor, e só depois a cidade',
    '12.345.678/0001-95',
    async setembro => {
      // Between the two edits the invoice has the new value but still the Niterói post.
      await corrigir(setembro.faturaId, { valorCentavos: 8_000_00 })
      await corrigir(setembro.faturaId, aCertaDe(setembro))
      return setembro.faturaId
    },
  ],
]

test.each(CAMINHOS)('%s', async (caminho, cnpj, acertar) => {
  const setembro = await declararSetembro(`e${CAMINHOS.findIndex(([nome]) => nome === caminho)}`, cnpj)
  const { empresaId, faturaId, emitirNota, agirNaReinf, naReinf } = setembro
  // The month is closed without naming a company, so the reopening further down matters to the
  // next case too, which issues for September again.
  await registrarAcaoDoMes({ acao: 'fechar', mes: SETEMBRO, motivo: 'Conferido com o contador' })

  em('2026-10-20')
  // The same route is tried twice: it must be refused while September is closed and go through
  // after the reopening.
  await expect(acertar(setembro)).rejects.toThrow('09/2026 do FATURAMENTO está FECHADA')
  await registrarAcaoDoMes({ acao: 'reabrir', mes: SETEMBRO, motivo: MOTIVO })
  const nota = (await ler<NotaFiscalServico>('notas_fiscais')).find(uma => uma.faturaId === faturaId)!
  expect((await pedirCancelamentoDaNfse(nota.id, MOTIVO)).texto).toContain('volte a 09/2026 na EFD-Reinf')
  // Lets the triggers set off by the cancellation finish before the invoice is corrected.
  await gatilhos.esperar()
  const certa = await acertar(setembro)
  await emitirNota(certa, 2)

  // O cliente retém 11% de INSS e os 2% de São Gonçalo, e a nota diz o mesmo.
  const faturas = (await ler<Fatura>('faturas')).filter(uma => uma.empresaId === empresaId)
  // 8,000.00 less 880.00 of INSS and 160.00 of ISS leaves 6,960.00.
  expect(saldoDaFatura(faturas.find(({ id }) => id === certa)!)).toBe(6_960_00)
  const notas = (await ler<NotaFiscalServico>('notas_fiscais')).filter(uma => uma.empresaId === empresaId)
  // Sorted by number, the cancelled note comes first because it was issued first.
  expect(notas.sort((a, b) => a.numeroDps - b.numeroDps)).toMatchObject([
    { situacao: 'cancelada', valores: { servicoCentavos: 10_000_00 } },
    {
      situacao: 'autorizada',
      servico: { municipioPrestacaoNome: 'São Gonçalo' },
      valores: { servicoCentavos: 8_000_00, liquidoCentavos: 6_960_00 },
    },
  ])
  // The ledger of September holds the 8,000.00 alone: the invoice keeps its month although the new
  // note dates from October.
  const { lancamentos } = lancamentosDoMes(await lerLivroDoMes(banco, 'alfa', empresaId, SETEMBRO), () => '1')
  expect(lancamentos.map(({ valor }) => valor)).toEqual([8_000_00])

  // A nova declara-se em outubro; a de setembro, só o contador a tira da Receita, e ninguém diz que está tudo certo.
  expect(await agirNaReinf('preparar', SETEMBRO)).toMatch(/A Receita ainda tem no mês Porto.*R-9000/)
  expect(await naReinf(SETEMBRO)).toMatchObject([{ situacao: 'diverge', motivo: expect.stringContaining('R-9000') }])
  expect(await agirNaReinf('preparar', OUTUBRO)).toContain('1 evento(s) na fila: R-2020 (Porto)')
  // 11% of 8,000.00. Unlike the ledger entry, the retention goes to October, when the new note was
  // issued.
  expect(await naReinf(OUTUBRO)).toMatchObject([{ sistema: { retencaoCentavos: 880_00 } }])
})
