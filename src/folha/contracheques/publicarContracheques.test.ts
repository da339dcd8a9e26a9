/*
 * Checks publishing end to end against a test server: what gets stored, what a second attempt
 * sends, and which writes and reads the server accepts from each role. The module signs in as RH,
 * and the publishing functions run under that session, while `como` opens a separate page for a
 * role whose direct access is being tried. States that a role could not create are set through
 * `servidor.banco`. The server is shared by all the tests, so each one keeps to a month of its
 * own.
 */
import {
  apagarDocumento,
  atualizarDocumento,
  documentoPorCaminho,
  gravarDocumento,
  horaDoServidor,
  lerDocumento,
} from '@nuvem/cliente/banco'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test } from 'vitest'
import { VERSAO_DO_TERMO_DE_ADESAO } from '@/comunicacao/publicados/adesao'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { Contracheque } from './contracheque'
import { contrachequeDeExemplo } from './contrachequeDeExemplo'
import type { DocumentoDePagamento } from './documento'
import { prepararPublicacaoDosContracheques as preparar, publicarContracheques } from './publicarContracheques'

const { servidor } = await entrarNoAmbienteDeTeste('RH')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const LOGO = 'data:image/png;base64,AAAA'
const EMPRESAS = [{ id: 'e', nome: 'Alfa', logoDataUrl: LOGO }]

const itens = (competencia: string, quantos: number) =>
  Array.from({ length: quantos }, (_, i) => {
    // Built again for each person, so a test can spoil one document's total without touching the
    // others. The logo is there so that its removal on storing can be seen.
    const exemplo = contrachequeDeExemplo('mensal', { nome: 'Alfa', logo: LOGO }, competencia)
    const documento: DocumentoDePagamento = { ...exemplo, origem: 'congelado', extras: null }
    return { funcionarioId: `pessoa-${i + 1}`, empresaId: 'e', documento }
  })

const idDe = (competencia: string, n: number) => `contracheques/e_${competencia}_mensal_pessoa-${n}`
const ler = async (onde: string) => (await servidor.banco.ler(`${RAIZ}/${onde}`)) as Contracheque | null

// 403 is one full slice of 400 plus 3, the smallest shape here that shows a stop between slices
// with more than one payslip left over.
test('a publicação que para no meio diz quantos foram, e a seguinte manda só o resto', async () => {
  const todos = itens('2026-01', 403)
  const plano = await preparar(todos)
  // Index 401 falls in the second slice. An id that does not match company, month, type and person
  // is refused by the server, and its two neighbours in the slice are not stored either. The local
  // filter lets it through, since nothing is stored under 'outro' and the entry expects nothing.
  const recusado = { ...plano.publicar[401]!, id: 'outro' }
  await expect(
    publicarContracheques({ publicar: plano.publicar.with(401, recusado) }, 'Marta', EMPRESAS),
  ).rejects.toThrow('A publicação parou no meio: 400 de 403 contracheque(s) já estão publicados; os outros 3 não.')
  // The first 400 now match by hash and count as `iguais`, so only 3 are sent.
  expect(await publicarContracheques(await preparar(todos), '', EMPRESAS)).toBe(3)
  expect(await preparar(todos)).toMatchObject({ publicar: [], iguais: 403, total: 403 })
  expect(await ler(idDe('2026-01', 403))).toMatchObject({
    publicadoPor: 'Marta',
    ciencia: null,
    abertoEm: null,
    documento: { empresa: { logo: null } },
  })
  // The logo lives here, once per company, instead of inside each payslip.
  expect(await ler('portal_marcas/e')).toMatchObject({ nome: 'Alfa', logoDataUrl: LOGO, cor: null })
})

test('um só que não fecha, e nada é publicado', async () => {
  const { publicar } = await preparar(itens('2026-02', 2))
  // One cent more on the net pay and earnings minus deductions no longer match it.
  publicar[1]!.documento.liquido++
  await expect(publicarContracheques({ publicar }, 'Marta', EMPRESAS)).rejects.toThrow(
    /^O contracheque de Maria Exemplo da Silva não fecha \(Proventos − descontos dá .*\) — nada foi publicado/,
  )
  // The first payslip was valid, and is absent because the whole list is checked before the first
  // write.
  expect(await ler(idDe('2026-02', 1))).toBeFalsy()
})

/**
 * Must be called while a test is running, because it registers the closing of the page with that
 * test. What it returns turns a path into a reference on that role's own connection.
 */
async function como(papel: PapelDeTeste) {
  const pagina = await abrirPagina(servidor, papel)
  onTestFinished(() => pagina.fechar())
  return (onde: string) => documentoPorCaminho(pagina.banco, `${RAIZ}/${onde}`)
}

/**
 * For refusals without explanation. Those that the rules justify with a text are matched by that
 * text instead.
 */
const recusa = (gravacao: Promise<unknown>) => expect(gravacao).rejects.toMatchObject({ code: 'permission-denied' })

test('o servidor só aceita o que foi pago e fecha, sem ciência, de quem cuida da folha', async () => {
  await publicarContracheques(await preparar(itens('2026-03', 1)), 'Marta', EMPRESAS)
  const id = idDe('2026-03', 1)
  const rh = await como('RH')
  const financeiro = await como('Financeiro')
  const operacional = await como('Operacional')
  await recusa(apagarDocumento(rh(id)))
  // Each change breaks a single condition of the publishing rule: frozen origin, totals that
  // close, an id that matches the person, no opening and no acknowledgement brought by the
  // publisher.
  for (const mudanca of [
    { 'documento.origem': 'ao_vivo' },
    { 'documento.liquido': 1 },
    { funcionarioId: 'pessoa-2' },
    { abertoEm: horaDoServidor() },
    { ciencia: { uid: servidor.uids.Colaborador } },
  ])
    await recusa(atualizarDocumento(rh(id), mudanca))
  // From here on the person has seen these numbers, so clearing the opening is refused with a text
  // even though the document itself is still valid.
  await servidor.banco.mesclar(`${RAIZ}/${id}`, { abertoEm: new Date() })
  await expect(atualizarDocumento(rh(id), { abertoEm: null })).rejects.toThrow('há quem já os tenha visto')
  await recusa(atualizarDocumento(operacional(id), { publicadoPor: 'Eu' }))
  await recusa(gravarDocumento(financeiro('portal_marcas/e'), { nome: 'Outra' }))
  await recusa(gravarDocumento(financeiro('config/contracheques'), { padroes: {} }))
  await gravarDocumento(rh('config/contracheques'), { padroes: {} })
})

test('o colaborador abre o seu uma vez, e só dá ciência depois de aderir', async () => {
  await publicarContracheques(await preparar(itens('2026-04', 2)), 'Marta', EMPRESAS)
  const meu = idDe('2026-04', 1)
  const alheio = idDe('2026-04', 2)
  const uid = servidor.uids.Colaborador
  const eu = await como('Colaborador')
  // The acknowledgement carries the hash of the stored payslip, which ties it to the exact version
  // the person read.
  const ciencia = { uid, em: horaDoServidor(), hash: (await ler(meu))!.hash }
  const adesao = { uid, funcionarioId: 'pessoa-1', versao: VERSAO_DO_TERMO_DE_ADESAO, em: horaDoServidor() }

  // 86,400,000 ms is one day. A time chosen by the client is refused for the opening, the adhesion
  // and the acknowledgement alike; they need the server's.
  const ontem = new Date(Date.now() - 86_400_000)
  await recusa(atualizarDocumento(eu(meu), { abertoEm: ontem }))
  await recusa(gravarDocumento(eu(`contracheques_adesao/${uid}`), { ...adesao, em: ontem }))
  await atualizarDocumento(eu(meu), { abertoEm: horaDoServidor() })
  await recusa(atualizarDocumento(eu(meu), { abertoEm: null }))
  await recusa(atualizarDocumento(eu(alheio), { abertoEm: horaDoServidor() }))
  await recusa(atualizarDocumento(eu(meu), { 'documento.pessoa.cargo': 'Diretor' }))
  // Same acknowledgement that is accepted at the end: here only the adhesion is lacking, so the
  // order of these steps matters.
  await expect(atualizarDocumento(eu(meu), { ciencia })).rejects.toThrow('Antes de responder, concorde')
  await recusa(gravarDocumento(eu(`contracheques_adesao/${servidor.uids.RH}`), adesao))
  await gravarDocumento(eu(`contracheques_adesao/${uid}`), adesao)
  await recusa(apagarDocumento(eu(`contracheques_adesao/${uid}`)))
  const doAntigo = { ciencia: { ...ciencia, hash: 'outro' } }
  await expect(atualizarDocumento(eu(meu), doAntigo)).rejects.toThrow('Este papel mudou')
  await recusa(atualizarDocumento(eu(meu), { ciencia: { ...ciencia, em: ontem } }))
  await atualizarDocumento(eu(meu), { ciencia })
  expect((await ler(meu))!.ciencia).toMatchObject({ uid })
})

test('de dois que preparam a mesma publicação, o segundo não apaga a ciência nem repõe os valores de antes', async () => {
  const deAntes = itens('2026-06', 3)
  const corrigido = structuredClone(deAntes[1]!)
  // 100_00 goes into the line, the total earnings and the net pay together, so the corrected
  // payslip still closes and may be published.
  corrigido.documento.verbas.push({ descricao: 'Diferença', provento: 100_00 })
  corrigido.documento.totalProventos += 100_00
  corrigido.documento.liquido += 100_00
  // `velho` is prepared before anything is stored, so its three entries expect to find no earlier
  // payslip.
  const [ids, velho] = [[1, 2, 3].map(n => idDe('2026-06', n)), await preparar(deAntes)]
  await publicarContracheques(await preparar([deAntes[0]!, corrigido]), 'Marta', EMPRESAS)
  await servidor.banco.mesclar(`${RAIZ}/${ids[0]}`, { ciencia: { uid: 'u', hash: 'h' }, abertoEm: new Date() })
  const publicados = async () => [await ler(ids[0]!), await ler(ids[1]!)]
  const daMarta = await publicados()
  // Only the third is still as `velho` expected. The other two now have a stored hash where none
  // was expected, so they are dropped before writing.
  expect(await publicarContracheques(velho, 'Rui', EMPRESAS)).toBe(1)
  expect(await publicados()).toEqual(daMarta)
  expect(await ler(ids[2]!)).toMatchObject({ publicadoPor: 'Marta' })

  // Aberto depois de preparada a publicação que só lhe mudava a identificação.
  const semAbrir = structuredClone(deAntes[2]!)
  // Changes the identification and leaves the numbers alone, so while nobody has opened it the
  // plan sends it again.
  semAbrir.documento.pessoa.cargo = 'Líder'
  const soIdentificacao = await preparar([semAbrir])
  await servidor.banco.mesclar(`${RAIZ}/${ids[2]}`, { abertoEm: new Date() })
  // Opening does not change the hash, so the entry passes the first filter; it is the second run
  // of the plan that finds it already seen and leaves it.
  expect(await publicarContracheques(soIdentificacao, 'Rui', EMPRESAS)).toBe(0)
})

test('quem cuida de uma empresa só não lê nem publica os da outra, e o colaborador só lê o seu', async () => {
  const [daAlfa] = itens('2026-05', 1)
  // The second payslip belongs to company 'f', outside the limit given to Financeiro below, and to
  // someone other than the collaborator.
  const plano = await preparar([daAlfa!, { ...daAlfa!, empresaId: 'f', funcionarioId: 'pessoa-2' }])
  await publicarContracheques(plano, 'Marta', EMPRESAS)
  const proprio = idDe('2026-05', 1)
  const alheio = 'contracheques/f_2026-05_mensal_pessoa-2'
  await servidor.banco.mesclar(`${RAIZ}/usuarios/${servidor.uids.Financeiro}`, {
    permissoes: { empresasPermitidas: ['e'] },
  })
  const financeiro = await como('Financeiro')
  for (const quem of [financeiro, await como('Colaborador')]) {
    expect((await lerDocumento(quem(proprio))).exists()).toBe(true)
    expect((await lerDocumento(quem(alheio))).data()).toBeUndefined()
  }
  await atualizarDocumento(financeiro(proprio), { publicadoPor: 'Eu' })
  await recusa(atualizarDocumento(financeiro(alheio), { publicadoPor: 'Eu' }))
})

test('quem cuida de uma empresa só não publica, como pago por ela, o de quem sempre foi de outra', async () => {
  // Position n - 1 is the record of person n: one of this company, one transferred from it, and
  // two whose record names only the other company. Those last two differ in who paid them.
  const fichas = [
    { empresaId: 'e' },
    { empresaId: 'f', empresasAnteriores: [{ empresaId: 'e', ate: '2026-08', ultimoDia: '2026-08-31' }] },
    { empresaId: 'f' },
    { empresaId: 'f' },
  ]
  const pagou = (empresaId: string, n: number) =>
    servidor.banco.gravar(`${RAIZ}/folhas_fechadas_linhas/${empresaId}-${n}`, {
      empresaId,
      funcionarioId: `pessoa-${n}`,
      competencia: '2026-07',
    })
  await pagou('e', 3)
  await pagou('f', 4)
  await publicarContracheques(await preparar(itens('2026-07', 4)), 'Marta', EMPRESAS)
  await servidor.banco.mesclar(`${RAIZ}/usuarios/${servidor.uids.Financeiro}`, {
    permissoes: { empresasPermitidas: ['e'] },
  })
  const financeiro = await como('Financeiro')
  const publicar = async (n: number) => {
    const id = idDe('2026-07', n)
    const { id: _, ...dados } = (await ler(id))!
    // The company check applies only when a payslip is created, so the stored one has to go first.
    // The record must also exist by then, since without it the check does not refuse.
    await servidor.banco.apagar(`${RAIZ}/${id}`)
    await servidor.banco.gravar(`${RAIZ}/funcionarios/pessoa-${n}`, fichas[n - 1]!)
    await gravarDocumento(financeiro(id), dados)
  }
  await publicar(1)
  await publicar(2)
  // Foi paga por esta, e depois corrigiu-se a empresa na ficha.
  await publicar(3)
  // Neither the record nor any payment links this person to company 'e'.
  await expect(publicar(4)).rejects.toThrow('é de outra empresa')
})
