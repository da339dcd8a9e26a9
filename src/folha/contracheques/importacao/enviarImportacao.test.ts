/*
 * Exercises the import from parsed spreadsheet to stored payslip, against a test server and a page
 * signed in as RH. The helpers build a sheet, read it, match it with the employee records and plan
 * the import, so most tests state only the month and the people. The tests share one database, and
 * each uses a month of its own to keep clear of the others. The last one narrows the RH user's
 * permissions, so anything added after it would run with those.
 */
import { atualizarDocumento, documentoPorCaminho, gravarDocumento } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test } from 'vitest'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { hashDoContracheque } from '../assinaturas'
import { prepararPublicacaoDosContracheques, publicarContracheques } from '../publicarContracheques'
import { enviarImportacao, prepararImportacao } from './enviarImportacao'
import { lerRecibos } from './lerRecibos'
import { linhasDaImportacao } from './linhasDaImportacao'
import { type PessoaDaPlanilha, planilhaDeContracheques } from './paraTestes'
import type { ContrachequeImportado } from './tipos'

const { servidor, pagina } = await entrarNoAmbienteDeTeste('RH')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const empresas = [{ id: 'e', nome: 'Alfa' }] as Empresa[]
/**
 * The numbers starting at 1e10 give eleven-digit CPFs with no leading zero to lose.
 */
const TODOS = Array.from({ length: 102 }, (_, i) => ({
  id: `p${i}`,
  nome: `Pessoa ${i}`,
  cpf: String(1e10 + i),
  empresaId: 'e',
}))
const ANA = TODOS[0]!
const BIA = TODOS[1]!
const lote = servidor.banco.lote().gravar(`${RAIZ}/empresas/e`, { nome: 'Alfa' })
for (const { id, ...ficha } of TODOS.slice(0, -1)) lote.gravar(`${RAIZ}/funcionarios/${id}`, ficha)
await servidor.banco.semGatilhos().escrever(lote)

/**
 * Passing fewer records in `fichas` simulates someone who is in the file but unknown to the
 * register. Everyone the plan finds absent is set to be withdrawn.
 */
async function preparar(mes: string, pessoas: readonly PessoaDaPlanilha[], fichas: readonly object[] = TODOS) {
  const planilha = planilhaDeContracheques(mes, pessoas)
    .split('\r\n')
    .map(linha => linha.split(';'))
  const linhas = linhasDaImportacao(lerRecibos(planilha).recibos, 'mensal', {
    fichas: fichas as Funcionario[],
    empresas,
  })
  const plano = await prepararImportacao(linhas, 'mensal')
  return { linhas, plano, tipo: 'mensal' as const, arquivos: ['folha.csv'], retirar: plano.ausentes }
}

const importar = async (mes: string, ...pessoas: PessoaDaPlanilha[]) => enviarImportacao(await preparar(mes, pessoas))
const guardado = (id: string) => servidor.banco.ler<ContrachequeImportado>(`${RAIZ}/contracheques_importados/${id}`)
const recusa = (pedido: Promise<unknown>, code = 'permission-denied') => expect(pedido).rejects.toMatchObject({ code })

test('só o que mudou ganha versão; quem foi retirado volta com a seguinte', async () => {
  await importar('2026-01', ANA, BIA)
  // The second import sends no payslip, yet it still leaves a record of its own, with both people
  // counted as equal.
  const repetida = await importar('2026-01', ANA, BIA)
  expect(repetida).toMatchObject({ gravados: 0, retirados: 0 })
  expect(await servidor.banco.ler(`${RAIZ}/contracheques_importacoes/${repetida.importacaoId}`)).toMatchObject({
    importadoPor: 'Marta',
    resumo: { iguais: 2 },
  })
  // Bia is in the file, though her net can't be read in this case and she has no employee record
  // in the next. Neither makes her absent, so her stored payslip must not be withdrawn.
  expect((await preparar('2026-01', [ANA, { ...BIA, liquido: '?' }])).retirar).toEqual([])
  expect((await preparar('2026-01', [ANA, BIA], [ANA])).retirar).toEqual([])
  // Ana's new salary makes version 2 and keeps version 1 with its net of 190000, while Bia, now
  // missing from the file, is withdrawn.
  expect(await importar('2026-01', { ...ANA, salario: 2100 })).toMatchObject({ gravados: 1, retirados: 1 })
  expect(await guardado('e_2026-01_mensal_p0')).toMatchObject({
    versao: 2,
    anteriores: [{ versao: 1, liquido: 190000 }],
  })
  const devolta = await preparar('2026-01', [BIA])
  // A withdrawn payslip counts as new again but doesn't restart its numbering, even with the same
  // content.
  expect(devolta.plano.itens).toMatchObject([{ acao: 'novo', versao: 2 }])
  await enviarImportacao(devolta)
  expect(await guardado('e_2026-01_mensal_p1')).toMatchObject({ versao: 2, retirado: false })
})

test('a importação que para no meio diz quantos foram', async () => {
  // The refused request takes p100 down with p101, so 100 are stored rather than 101.
  await expect(importar('2026-02', ...TODOS)).rejects.toThrow(
    /^A importação parou no meio: 100 de 102 já estão gravados/,
  )
  // Without the unknown person, the retry finds 100 equal payslips and sends only p100.
  expect(await importar('2026-02', ...TODOS.slice(0, -1))).toMatchObject({ gravados: 1 })
})

test('um importado não toma o lugar do que o fechamento publicou', async () => {
  const { itens } = (await preparar('2026-03', [ANA, BIA])).plano
  // Same id and person as the imported item, with only the origin changed, so the two compete for
  // one place.
  const doFechamento = { ...itens[0]!, documento: { ...itens[0]!.documento, origem: 'congelado' as const } }
  await publicarContracheques(await prepararPublicacaoDosContracheques([doFechamento]), 'Marta', empresas)
  // Ana's place is taken by the closing and she is just counted; Bia alone remains to be
  // published.
  expect(await prepararPublicacaoDosContracheques(itens)).toMatchObject({
    doFechamento: 1,
    publicar: [{ funcionarioId: 'p1' }],
  })
  const publicado = documentoPorCaminho(pagina.banco, `${RAIZ}/contracheques/${doFechamento.id}`)
  // The same page may write the closing's own document back, which shows that the refusal on the
  // next step comes from the content and not from a lack of access.
  await atualizarDocumento(publicado, { documento: doFechamento.documento })
  await recusa(atualizarDocumento(publicado, { documento: itens[0]!.documento }))
})

test('o servidor confere quem manda e o que vem', async () => {
  const { id, ...item } = (await preparar('2026-04', [ANA])).plano.itens[0]!
  const financeiro = await abrirPagina(servidor, 'Financeiro')
  const rh = pagina
  onTestFinished(() => financeiro.fechar())
  // Calls the server function directly, bypassing the page's own preparation. The hash is
  // recomputed after the document is altered, so a refusal is due to the alteration itself and not
  // to a stale hash; a wrong hash has to be passed through `noCorpo`.
  async function mandar(noDocumento = {}, noCorpo = {}, { nuvem } = rh) {
    const documento = { ...item.documento, ...noDocumento }
    const corpo = {
      ...item,
      documento,
      hash: await hashDoContracheque(documento),
      tipoDaImportacao: 'mensal' as const,
      arquivo: '',
      ...noCorpo,
    }
    return noServidor<typeof import('./servidor/contrachequesImportar.funcao')>('contrachequesImportar', { nuvem })({
      importacaoId: '20260401000000-abcdef',
      itens: [{ id, corpo }],
      retirar: [],
    })
  }
  await recusa(mandar({}, {}, financeiro))
  await recusa(mandar({ origem: 'congelado' }), 'invalid-argument')
  // The CPF is written out in full here, where contrachequeDoRecibo would have masked it.
  await recusa(mandar({ pessoa: { nome: 'Ana', cpf: '012.345.678-90' } }), 'invalid-argument')
  await recusa(mandar({}, { hash: 'outro' }), 'invalid-argument')
  // The employee no longer agrees with the one in the payslip id.
  await recusa(mandar({}, { funcionarioId: 'p1' }), 'invalid-argument')
  // Sending the same item twice is harmless: the second call stores nothing.
  expect([await mandar(), await mandar()].map(({ gravados }) => gravados)).toEqual([1, 0])

  const doRh = (onde: string) => documentoPorCaminho(rh.banco, `${RAIZ}/${onde}`)
  // Even the role allowed to import can't write an imported payslip straight to the database.
  await recusa(atualizarDocumento(doRh(`contracheques_importados/${id}`), { versao: 9 }))
  await recusa(gravarDocumento(doRh('config/contracheques'), { modelos: Array(21).fill({}) }))
  await servidor.banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.RH}`, {
    permissoes: { empresasPermitidas: ['outra'] },
  })
  // This exact call succeeded above; only the permitted companies have changed since.
  await recusa(mandar())
})
