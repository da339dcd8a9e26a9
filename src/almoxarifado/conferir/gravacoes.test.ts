/*
 * Checks which writes of audits and of explained shortages the test server accepts, by signing in
 * with different profiles and trying them. The tests share one server, so posts and documents stay
 * from one to the next, and each later test signs in again before it writes. Refusals come in two
 * kinds: a permission-denied code, and a sentence saying the record is already closed.
 */
import { unirNaLista } from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { expect, test } from 'vitest'
import { agoraEmISO } from '@/data/calendario/fuso'
import { deleteItem, setItem, updateItem } from '@/data/gravacao/itens'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { AuditoriaDePosto, LeituraDaAuditoria, PromessaDeFalta } from '../tipos'
import { novaAuditoria } from './auditoria'

const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const { banco, uids } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
const NEGADO = { code: expect.stringContaining('permission-denied') }
await banco.gravar(`${RAIZ}/postos/p1`, { nome: 'Portaria', clienteId: 'c1' })

const AGORA = '2026-03-10T18:00:00Z'
/**
 * Gives equal objects for equal codes, which the list union below relies on.
 */
const leitura = (codigo: string): LeituraDaAuditoria => ({
  ativoId: null,
  codigo,
  situacao: 'desconhecido',
  quando: AGORA,
})

test('a auditoria é de quem a abriu, ou de um Admin: só ganha leituras e, fechada, não muda mais', async () => {
  const nova = novaAuditoria([], { id: 'p1', nome: 'Portaria', clienteId: 'c1' }, { uid: 'outro', nome: 'X' }, AGORA)
  await setItem('patrimonio_auditorias', 'a1', nova)
  const ler = () => banco.ler<AuditoriaDePosto>(`${RAIZ}/patrimonio_auditorias/a1`)
  // The audit was sent as opened by 'outro', yet it is stored under the uid of whoever is signed
  // in.
  expect(await ler()).toMatchObject({ abertaPorUid: uids.Operacional })
  // Refused with an unknown post and the present moment as abertaEm; the next write also names a
  // post that does not exist, but keeps the opening time from novaAuditoria and passes.
  const noInventado = { ...nova, postoId: 'nenhum', abertaEm: agoraEmISO() }
  await expect(setItem('patrimonio_auditorias', 'a2', noInventado)).rejects.toMatchObject(NEGADO)
  // Aberta sem sinal, num posto que se apagou antes de ela chegar.
  await setItem('patrimonio_auditorias', 'a2', { ...nova, postoId: 'apagado' })

  const mudar = (campos: object) => updateItem('patrimonio_auditorias', 'a1', campos)
  await mudar({ leituras: unirNaLista(leitura('X')) })
  // X goes again together with Y, as a repeated send would do; the union keeps a single X, so the
  // list ends as X, Y.
  await mudar({ leituras: unirNaLista(leitura('X'), leitura('Y')) })
  expect((await ler())?.leituras.map(({ codigo }) => codigo)).toEqual(['X', 'Y'])
  // Three refusals: a list that loses X, a change to the expected goods, and a change of who
  // opened the audit.
  for (const campos of [{ leituras: [leitura('Y')] }, { esperados: [{ ativoId: 'z' }] }, { abertaPorUid: 'eu' }])
    await expect(mudar(campos)).rejects.toMatchObject(NEGADO)

  // RH did not open this audit, so even adding a reading is refused; Admin can go on to close it.
  await entrarNoTeste(servidor, 'RH')
  await expect(mudar({ leituras: unirNaLista(leitura('Z')) })).rejects.toMatchObject(NEGADO)
  await entrarNoTeste(servidor, 'Admin')
  await mudar({ fechadaEm: AGORA, fechadaPorUid: 'outro', observacao: '' })
  // The closer's uid is also taken from the session: 'outro' was sent and the Admin's uid is
  // stored, while the opener stays the same.
  expect(await ler()).toMatchObject({ abertaPorUid: uids.Operacional, fechadaPorUid: uids.Admin })
  await expect(mudar({ observacao: 'depois' })).rejects.toThrow('Esta conferência já foi fechada')
  await expect(deleteItem('patrimonio_auditorias', 'a1')).rejects.toMatchObject(NEGADO)
  // O que se leu sem sinal antes disso ainda entra.
  await entrarNoTeste(servidor, 'Operacional')
  const lerAs = (codigo: string, hora: string) =>
    mudar({ leituras: unirNaLista({ ...leitura(codigo), quando: `2026-03-10T${hora}:00Z` }) })
  // The hour of the reading decides, not the hour it arrives: the audit closed at 18:00, so 17:40
  // gets in and 18:20 does not.
  await lerAs('W', '17:40')
  await expect(lerAs('V', '18:20')).rejects.toThrow('Esta conferência já foi fechada')
  expect((await ler())?.leituras.map(({ codigo }) => codigo)).toEqual(['X', 'Y', 'W'])
})

test('quem move bens explica uma falta; a que se encerrou fica como estava', async () => {
  await entrarNoTeste(servidor, 'Operacional')
  const falta: Omit<PromessaDeFalta, 'id'> = {
    postoId: 'p1',
    categoria: 'Rádio HT',
    quantidade: 1,
    motivo: 'outro',
    detalhe: null,
    prazo: '2026-04-01',
    situacao: 'aberta',
    porNome: 'Outro',
  }
  await setItem('ativos_faltas', 'f1', falta)
  // porNome was sent as 'Outro', and what is stored must differ from it.
  const { porNome } = (await banco.ler<PromessaDeFalta>(`${RAIZ}/ativos_faltas/f1`))!
  expect(porNome).not.toBe('Outro')
  // A shortage cannot be created already resolved, nor moved to another post afterwards.
  await expect(setItem('ativos_faltas', 'f2', { ...falta, situacao: 'resolvida' })).rejects.toMatchObject(NEGADO)
  await expect(updateItem('ativos_faltas', 'f1', { postoId: 'p2' })).rejects.toMatchObject(NEGADO)
  // 'renovada' already counts as ended, so going back to 'aberta' fails with the sentence and not
  // with the permission code.
  await updateItem('ativos_faltas', 'f1', { situacao: 'renovada' })
  await expect(updateItem('ativos_faltas', 'f1', { situacao: 'aberta' })).rejects.toThrow('já foi encerrada')
  await entrarNoTeste(servidor, 'Colaborador')
  await expect(setItem('ativos_faltas', 'f3', falta)).rejects.toMatchObject(NEGADO)
})

test('quem só cuida de um cliente não confere nem explica faltas no posto de outro, diga de quem disser que é', async () => {
  await banco.gravar(`${RAIZ}/postos/p2`, { nome: 'Doca', clienteId: 'c2' })
  // Narrows the user to client c1 before the sign-in that follows; p1 belongs to c1 and p2 to c2.
  await banco.atualizar(`${RAIZ}/usuarios/${uids.Operacional}`, { permissoes: { clientesPermitidos: ['c1'] } })
  await entrarNoTeste(servidor, 'Operacional')
  // The audit claims client c1 for either post, so the refusal on p2 shows that the claim does not
  // decide. The shortage below sends no client at all.
  const conferir = (id: string) =>
    setItem('patrimonio_auditorias', `de-${id}`, novaAuditoria([], { id, nome: id, clienteId: 'c1' }, null, AGORA))
  const explicar = (postoId: string) =>
    setItem('ativos_faltas', `de-${postoId}`, { postoId, categoria: 'Rádio HT', quantidade: 1, situacao: 'aberta' })
  // Each kind of write must pass on p1 first, so the refusal on p2 comes from the post and not
  // from a malformed document.
  for (const gravar of [conferir, explicar]) {
    await gravar('p1')
    await expect(gravar('p2')).rejects.toMatchObject(NEGADO)
  }
})
