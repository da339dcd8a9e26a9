/*
 * Tests the portal's documents from two sides. The first three tests call plain functions: the
 * payslip comparison, the list of what the person still has to do, and the preparation of the
 * paper's HTML. The last one runs against a test server with two logged-in sessions, the person's
 * and the RH's, and walks through the life of one answer; its steps build on one another, so their
 * order matters.
 */
import {
  apagarDocumento,
  atualizarDocumento,
  criarDocumento,
  documentoPorCaminho,
  gravarDocumento,
  horaDoServidor,
  lerDocumento,
} from '@nuvem/cliente/banco'
import { entrarComo, PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes, SENHA_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import { VERSAO_DO_TERMO_DE_ADESAO } from '@/comunicacao/publicados/adesao'
import { devolverLogoDaEmpresa, MARCADOR_DO_LOGO } from '@/comunicacao/publicados/publicado'
import type { DocumentoDePagamento, VerbaDoContracheque } from '@/folha/contracheques/documento'
import { compararContracheques } from './compararContracheques'
import { itensDosDocumentos } from './itensDosDocumentos'
import { comEstiloDeTelaEstreita } from './papelNaTela'

/**
 * Fills in just the fields the comparison reads; the cast stands in for the rest of the document.
 */
const contracheque = (competencia: string, liquido: number, verbas: VerbaDoContracheque[]) =>
  ({ tipo: 'mensal', competencia, liquido, verbas }) as DocumentoDePagamento

test('a comparação diz o que mudou, do que mais pesou ao que menos pesou', () => {
  const fevereiro = contracheque('2026-02', 200_000, [
    { codigo: '1', descricao: 'Salário', provento: 220_000 },
    { codigo: '2', descricao: 'Hora extra', provento: 10_000, referencia: '5h' },
    { codigo: '3', descricao: 'Gratificação', provento: 5_000 },
  ])
  // Against February, the salary is equal and its zero deduction is ignored, overtime rises by
  // 2,000, the bonus of 5,000 is gone and the two 'Falta' lines add up to 7,000.
  const marco = contracheque('2026-03', 205_000, [
    { codigo: '1', descricao: 'Salário', provento: 220_000, desconto: 0 },
    { codigo: '2', descricao: 'Hora extra', provento: 12_000, referencia: '6h' },
    { codigo: '4', descricao: 'Falta', desconto: 3_000 },
    { codigo: '4', descricao: 'Falta', desconto: 4_000 },
  ])
  // With a maximum of two, the 7,000 and the 5,000 are listed and overtime, the smallest, becomes
  // the 1 in maisMudancas.
  expect(compararContracheques(marco, fevereiro, 2)).toEqual({
    diferencaDoLiquido: 5_000,
    maisMudancas: 1,
    mudancas: [
      expect.objectContaining({
        titulo: 'Falta',
        diferenca: 7_000,
        frase: expect.stringContaining('apareceu neste mês'),
      }),
      expect.objectContaining({ titulo: 'Gratificação', frase: expect.stringContaining('não veio neste mês') }),
    ],
  })
  // With the default maximum overtime fits in third place, and its reference is explained because
  // both months have one.
  expect(compararContracheques(marco, fevereiro)?.mudancas[2]).toMatchObject({ porque: 'Antes 5h, agora 6h' })
  // Months in the wrong order and a missing payslip both give null, not an empty comparison.
  expect([compararContracheques(fevereiro, marco), compararContracheques(marco, null)]).toEqual([null, null])
})

test('a lista diz o que falta à pessoa, do mais novo ao mais antigo', () => {
  // Each item below states just what sets it apart; the other fields stay null.
  const publicado = { competencia: null, publicadoEm: null, respondidoEm: null, resposta: null, pedeResposta: true }
  const itens = itensDosDocumentos(
    {
      publicados: [
        {
          ...publicado,
          id: 'c',
          colecao: 'contracheques',
          tipo: 'contracheque',
          titulo: 'C',
          situacao: 'lido',
          competencia: '2026-02',
        },
        {
          ...publicado,
          id: 'e',
          colecao: 'documentos_publicados',
          tipo: 'espelho',
          titulo: 'E',
          situacao: 'lido',
          publicadoEm: '2026-03-02T12:00:00Z',
        },
      ],
      paraAssinar: [
        {
          id: 'a',
          titulo: 'A',
          situacao: 'a_assinar',
          prazo: '2026-03-11',
          enviadoEm: '2026-03-09T12:00:00Z',
          respondidoEm: null,
          codigoVerificacao: null,
        },
      ],
    },
    '2026-03-10',
  )
  // Newest first: sent on 9 March, published on 2 March, and last the one with nothing but its
  // month, 2026-02. The deadline of the 11th reads as tomorrow because the list is made for the
  // 10th.
  expect(itens.map(({ chave, palavra }) => [chave, palavra])).toEqual([
    ['assinar:a', 'Assinar. Até amanhã'],
    ['e', 'Falta conferir'],
    ['c', 'Falta dizer que recebeu'],
  ])
})

test('o papel volta a ter a marca da empresa, e cabe no celular', () => {
  const papel = `<body><img src="${MARCADOR_DO_LOGO}"></body>`
  // In a replacement string, $& would insert the matched text; the logo must come out with those
  // characters intact.
  expect(devolverLogoDaEmpresa(papel, 'data:x$&')).toBe('<body><img src="data:x$&"></body>')
  expect(devolverLogoDaEmpresa(papel, null)).toContain('data:image/gif')
  // The style goes before the last closing body tag, and an earlier one in the content stays as it
  // was.
  expect(comEstiloDeTelaEstreita('a</body>b</body>')).toMatch(/^a<\/body>b<style .*<\/style><\/body>$/s)
})

const servidor = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * The account's marks tie the login to the employee 'ana'. The uid it returns identifies both the
 * agreement and the author of the answers.
 */
const { uid } = await servidor.contas.criar({
  email: 'ana@alfa.portal.example',
  senha: SENHA_DE_TESTE,
  marcas: { orgId: AMBIENTE_DE_TESTE, tipo: 'portal', funcionarioId: 'ana' },
})

test('só a pessoa responde ao seu papel, uma vez, ao que leu e depois de concordar em recebê-lo', async () => {
  const { banco } = servidor
  const publicado = {
    empresaId: 'norte',
    tipo: 'espelho',
    referencia: '2026-02',
    html: 'h',
    hash: 'h1',
    ciencia: null,
    abertoEm: null,
  }
  await banco.gravar(`${RAIZ}/portal_pessoas/ana`, { funcionarioId: 'ana', ativo: true })
  // Two papers with equal content, one for 'ana' and one for 'bia', so that a refusal on the
  // second comes from whose it is.
  await banco.gravar(`${RAIZ}/documentos_publicados/p`, { ...publicado, funcionarioId: 'ana' })
  await banco.gravar(`${RAIZ}/documentos_publicados/q`, { ...publicado, funcionarioId: 'bia' })
  const pagina = new PaginaDeTeste(servidor.endereco, { privada: true })
  const rh = await entrarComo(servidor, 'RH')
  afterAll(() => Promise.all([pagina.fechar(), rh.fechar()]))
  await pagina.nuvem.autenticacao.entrar('ana@alfa.portal.example', SENHA_DE_TESTE)

  const em = (caminho: string, quem = pagina) => documentoPorCaminho(quem.banco, `${RAIZ}/${caminho}`)
  // By default a valid answer to the paper with hash h1. Each attempt overrides what it wants to
  // spoil, so a refusal can be traced to that change.
  const resposta = (mudancas: object = {}) => ({
    ciencia: { uid, em: horaDoServidor(), hash: 'h1', resposta: 'ressalva', ressalva: 'Faltou o dia 3.', ...mudancas },
  })
  const recusa = { code: 'permission-denied' }
  const responder = (mudancas?: object, papel = 'p') =>
    atualizarDocumento(em(`documentos_publicados/${papel}`), resposta(mudancas))
  // Opening is accepted before the agreement exists; answering is not, as the next step shows.
  await atualizarDocumento(em('documentos_publicados/p'), { abertoEm: horaDoServidor() })
  await expect(responder()).rejects.toThrow('Antes de responder, concorde')
  // The agreement's id is the uid itself. From here on the missing agreement no longer explains a
  // refusal.
  await criarDocumento(em(`contracheques_adesao/${uid}`), {
    uid,
    em: horaDoServidor(),
    versao: VERSAO_DO_TERMO_DE_ADESAO,
    funcionarioId: 'ana',
  })
  // An unknown answer, a note of 1,001 characters, a note that is not text and a time not set by
  // the server. They come before the valid answer, since after it a refusal could simply mean the
  // paper was already answered.
  for (const errada of [
    { resposta: 'talvez' },
    { ressalva: 'x'.repeat(1001) },
    { ressalva: { a: 1 } },
    { em: '2020-01-01' },
  ])
    await expect(responder(errada)).rejects.toMatchObject(recusa)
  // An answer names the hash of the paper that was read; h0 does not match the stored h1.
  await expect(responder({ hash: 'h0' })).rejects.toThrow('Este papel mudou enquanto você o lia')
  await expect(responder({}, 'q')).rejects.toMatchObject(recusa)
  // The first valid answer goes through, which is what makes the next one, also well formed, a
  // refusal for being the second.
  await responder()
  await expect(responder({ resposta: 'concordo' })).rejects.toThrow('Você já respondeu a este papel')

  // Quem publica pode pôr outro papel no lugar, e não responder por ela.
  const doRh = em('documentos_publicados/p', rh)
  await expect(atualizarDocumento(doRh, resposta({ resposta: 'concordo' }))).rejects.toMatchObject(recusa)
  // Nem apagar o que ela respondeu: a resposta fica guardada antes de o papel mudar.
  const outroPapel = () => gravarDocumento(doRh, { ...publicado, funcionarioId: 'ana', hash: 'h2' })
  // Replacing the paper would clear the answer, and no copy of it exists yet.
  await expect(outroPapel()).rejects.toMatchObject(recusa)
  // Read back from the server so that the copy holds the answer as stored, with the time the
  // server gave it.
  const { ciencia } = (await lerDocumento(doRh)).data<{ ciencia: object }>()!
  const guardada = em('portal_respostas_anteriores/a', rh)
  await gravarDocumento(guardada, { funcionarioId: 'ana', documentoId: 'p', ciencia })
  // Once kept, the copy cannot be emptied, not even by the session that wrote it.
  await expect(atualizarDocumento(guardada, { ciencia: null })).rejects.toMatchObject(recusa)
  // The kept copy opens the way to replacing the paper, not to deleting it while it carries an
  // answer.
  await expect(apagarDocumento(doRh)).rejects.toThrow('A pessoa já respondeu a este papel')
  await outroPapel()
  // The new paper has no answer, so what refuses this one is the hash: it still says h1, and the
  // paper is now h2.
  await expect(responder()).rejects.toThrow('Este papel mudou enquanto você o lia')
})
