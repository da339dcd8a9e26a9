/*
 * Checks what the server accepts from a phone whose user has since lost or changed access: work
 * dated while the access held goes in, while later hours and acts that access did not cover are
 * refused. One server, one account and one open page serve all the tests. Preparation goes through
 * the server's banco, attempts through the phone's client. The hour in antes must fall strictly
 * before the change under test, so the order of reading the clock, waiting an instant and changing
 * the access matters.
 */
import { request } from 'node:http'
import { guardarArquivo, referenciaDeArquivo } from '@nuvem/cliente/arquivos'
import { atualizarDocumento, documentoPorCaminho, gravarDocumento, novoLote, unirNaLista } from '@nuvem/cliente/banco'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { UM_MEGA } from '@nuvem/comum/arquivos'
import { rotaDoArquivo } from '@nuvem/comum/rotas'
import { abrirServidorDosTestes, outroInstante } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeEach, expect, test } from 'vitest'
import { somarDias } from '../calendario/dias'
import { agoraEmISO, hoje } from '../calendario/fuso'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const uid = servidor.uids.Colaborador
const RAIZ = 'orgs/alfa'
const CONTA = `${RAIZ}/usuarios/${uid}`
const NEGADO = { code: 'permission-denied' }
await banco.gravar(`${RAIZ}/veiculos/v1`, { placa: 'ABC1D23' })
await banco.gravar(`${RAIZ}/rondas/r1`, { nome: 'Pátio', visivelA: ['ana'], postoId: 'p1', clienteId: 'c1' })
await banco.gravar(`${RAIZ}/rotas_visitas/v1`, { supervisorId: 'ana', postosIds: ['p1'], clientesIds: ['c1'] })
await banco.gravar(`${RAIZ}/postos/p1`, { nome: 'Pátio', clienteId: 'c1' })
// Links the account to ana, who is named in the round and the route above, before the phone's page
// opens.
await banco.atualizar(CONTA, { funcionarioId: 'ana' })
const celular = await abrirPagina(servidor, 'Colaborador')
afterAll(() => celular.fechar())
beforeEach(async () => {
  // Only these three fields are restored. A test that sets permissoes or grupoId has to undo it
  // itself, or the next one inherits it.
  await banco.atualizar(CONTA, { ativo: true, role: 'Colaborador', funcionarioId: 'ana' })
  // No mesmo milésimo de segundo ainda era o que era antes.
  await outroInstante()
})

/**
 * Writes as the phone's user, with a new id unless one is given, so repeated calls create separate
 * records instead of touching the same one.
 */
const entregar = (colecao: string, dados: Record<string, unknown>, id: string = crypto.randomUUID()) =>
  gravarDocumento(documentoPorCaminho(celular.banco, `${RAIZ}/${colecao}/${id}`), dados)

const ONDE = { data: hoje(), postoId: 'p1', clienteId: 'c1' }
const RONDA = { ...ONDE, rondaId: 'r1', visivelA: ['ana'], funcionarioId: 'ana', iniciadaPorUid: uid, passagens: [] }
const ROTA = { rotaId: 'v1', supervisorId: 'ana', data: hoje(), clientesIds: ['c1'], visitas: [{ postoId: 'p1' }] }
const DO_CELULAR = { metodo: 'facial', dispositivoId: `cel-${uid}`, nsr: 7, hash: 'A'.repeat(24) }
const BATIDA = { ...DO_CELULAR, funcionarioId: 'ana', tipo: 'Saída' }
const comecarRonda = (iniciadaEm: string) => ({ ...RONDA, status: 'em_andamento', iniciadaEm })
/**
 * Five milliseconds ahead of now, and so later than the change of access just made, without having
 * to wait for the clock.
 */
const daquiAPouco = () => new Date(Date.now() + 5).toISOString()

// Each row builds a record around one hour, kept in the field its collection uses: data, em or
// iniciadaEm. The rest is the same in both attempts, so the hour alone decides between acceptance
// and refusal.
test.each<[colecao: string, feito: (em: string) => Record<string, unknown>]>([
  ['pontos', data => ({ ...BATIDA, data })],
  ['abastecimentos', em => ({ em, veiculoId: 'v1', km: null, valorCentavos: 9000 })],
  ['despesas_campo', em => ({ em, porUid: uid, situacao: 'pendente', valorCentavos: 9000, data: hoje() })],
  ['rondas_execucoes', comecarRonda],
  ['visitas_execucoes', iniciadaEm => ({ ...ROTA, status: 'em_andamento', iniciadaEm })],
])('%s: entra o que se fez antes de perder o acesso, e não o que veio depois', async (colecao, feito) => {
  // The instant that passes next keeps this hour strictly before the deactivation; within the same
  // millisecond the two could not be told apart.
  const antes = agoraEmISO()
  await outroInstante()
  await banco.atualizar(CONTA, { ativo: false })
  await entregar(colecao, feito(antes))
  await expect(entregar(colecao, feito(daquiAPouco()))).rejects.toMatchObject(NEGADO)
  // Também a quem continua a entrar, e já só vê outras coisas.
  await outroInstante()
  // The account is active again, but as a Cliente with no link to ana. The same antes must
  // therefore be judged by the access held at that hour and not by the present one.
  await banco.atualizar(CONTA, { ativo: true, funcionarioId: null, role: 'Cliente' })
  await entregar(colecao, feito(antes))
  await expect(entregar(colecao, feito(daquiAPouco()))).rejects.toMatchObject(NEGADO)
})

test('a ronda começada antes acaba-se só com o que também se fez antes, e as fotos sobem', async () => {
  // Created while the access still holds, and with a fixed id, so that it can be updated after the
  // deactivation.
  await entregar('rondas_execucoes', comecarRonda(agoraEmISO()), 'a-meio')
  const passagem = { checkpointId: 'portao', em: agoraEmISO() }
  await banco.atualizar(CONTA, { ativo: false })
  const aMeio = documentoPorCaminho(celular.banco, `${RAIZ}/rondas_execucoes/a-meio`)
  await atualizarDocumento(aMeio, { passagens: [passagem] })
  // The passage above was made before the cut and goes in; this ending is dated after it, so the
  // same round cannot be closed with it.
  const fim = { status: 'concluida', finalizadaEm: daquiAPouco() }
  await expect(atualizarDocumento(aMeio, fim)).rejects.toMatchObject(NEGADO)

  const mandar = (pasta: string) =>
    guardarArquivo(
      referenciaDeArquivo(celular, `${RAIZ}/${pasta}/${crypto.randomUUID()}.jpg`),
      new Blob([new Uint8Array([0xff, 0xd8, 0xff, 0xe0])]),
    )
  await mandar('visitas/v1')
  // The entry carries no hour, so it can only be judged by how recently the account had access.
  const contarNaTrilha = () => entregar('logs', { quemUid: uid, acao: 'criacao', colecao: 'despesas_campo' })
  await contarNaTrilha()
  // This folder contains the account's own uid; the same upload under another one is refused on
  // the next line.
  await mandar(`abastecimentos/${uid}/x`)
  await expect(mandar('abastecimentos/outra/x')).rejects.toThrow()
  // Earlier access is kept in usuarios_anteriores with its end in ate. Moving each end eight days
  // back ages it without waiting, and the upload and the trail entry that were accepted above are
  // now refused.
  const haOitoDias = Date.now() - 8 * 86_400_000
  for (const { id } of await banco.buscar(`${RAIZ}/usuarios_anteriores`))
    await banco.atualizar(`${RAIZ}/usuarios_anteriores/${id}`, { ate: haOitoDias })
  await expect(mandar('visitas/v1')).rejects.toThrow()
  await expect(contarNaTrilha()).rejects.toMatchObject(NEGADO)
})

test('quem deixou de corrigir o ponto não escolhe uma hora em que ainda podia', async () => {
  // The same manual record for bia is sent twice and only the role changes between them. Its date
  // lies before the change both times, so a date chosen by the sender is not enough to bring the
  // RH right back.
  const corrigir = () =>
    entregar('pontos', { funcionarioId: 'bia', tipo: 'Entrada', metodo: 'manual', data: '2026-01-05T11:00:00.000Z' })
  await banco.atualizar(CONTA, { role: 'RH' })
  await corrigir()
  await banco.atualizar(CONTA, { role: 'Colaborador' })
  await expect(corrigir()).rejects.toMatchObject(NEGADO)
})

/**
 * Twenty minutes before the tests began, for records that need an hour already past.
 */
const HA_POUCO = new Date(Date.now() - 20 * 60_000).toISOString()

/** Quem se segue foi sempre o que é agora. */
async function esquecerOsDeAntes() {
  // With these entries gone, no earlier access is on record and the present one stands for the
  // past as well. Call it after preparing the account and before the change under test; otherwise
  // the preparation would itself count as an earlier access.
  for (const { id } of await banco.buscar(`${RAIZ}/usuarios_anteriores`))
    await banco.apagar(`${RAIZ}/usuarios_anteriores/${id}`)
}

test('o que vai assinado entra com a assinatura, que não diz a hora', async () => {
  await esquecerOsDeAntes()
  await banco.atualizar(CONTA, { ativo: false })
  const mandar = (colecao: string, dados: Record<string, unknown>, assinaturas: string, assinatura: object) => {
    // The record and its signature share this id and go in one batch. The signature has no hour of
    // its own, so only the record beside it tells when it was made.
    const id = crypto.randomUUID()
    return novoLote(celular.banco)
      .gravar(documentoPorCaminho(celular.banco, `${RAIZ}/${colecao}/${id}`), dados)
      .gravar(documentoPorCaminho(celular.banco, `${RAIZ}/${assinaturas}/${id}`), { ...assinatura })
      .confirmar()
  }
  const desenho = `data:image/png;base64,iVBORw0KGgo${'A'.repeat(200)}`
  const vistoria = { modeloVistoria: 2, status: 'Pendente', veiculoId: 'v1', em: HA_POUCO, tipo: 'retirada' }
  const assinada = { veiculoId: 'v1', participantes: [uid], motorista: desenho }
  await mandar('vistorias', vistoria, 'frota_assinaturas', assinada)
  await mandar('abastecimentos', { em: HA_POUCO, veiculoId: 'v1', km: null }, 'frota_assinaturas', assinada)
  const checklist = { checklistId: 'k1', postoId: 'p1', clienteId: 'c1', data: hoje(), concluidoEm: HA_POUCO }
  await mandar('checklists_execucoes', checklist, 'checklists_assinaturas', {
    dataUrl: desenho,
    postoId: 'p1',
    clienteId: 'c1',
  })
})

test('quem saiu entrega o que o telefone ainda traz, mas não enche o disco; o que não chega ao fim não conta', async () => {
  await banco.atualizar(CONTA, { ativo: false })
  const caminhoNovo = (pasta: string) => `${RAIZ}/${pasta}/${crypto.randomUUID()}/x`
  const authorization = `Bearer ${await celular.nuvem.autenticacao.token()}`
  // The declared length is just under 15 MB, but no body is sent: the server has to reckon with
  // what is announced, before the bytes arrive.
  const headers = { authorization, 'content-type': 'video/mp4', 'content-length': 15 * UM_MEGA - 1_000 }
  const situacoes: (number | undefined)[] = []
  // Vinte dos maiores vídeos a caminho são os 300 MB de um dia.
  const envios = Array.from({ length: 21 }, () => {
    const envio = request(servidor.endereco + rotaDoArquivo(caminhoNovo('checklists_videos')), {
      method: 'PUT',
      headers,
    })
    // Destroying the requests further down raises errors on them; without a listener those would
    // bring the test down.
    envio.on('response', ({ statusCode }) => situacoes.push(statusCode)).on('error', () => {})
    // Sends the headers at once, without waiting for a body that never comes.
    envio.flushHeaders()
    return envio
  })
  // Twenty uploads fall 20,000 bytes short of 300 MB and the twenty-first goes over. The twenty
  // stay open with no answer, so the list holds a single 429.
  await expect.poll(() => situacoes).toEqual([429])
  for (const envio of envios) envio.destroy()
  const foto = new Blob([new Uint8Array([0xff, 0xd8, 0xff, 0xe0])])
  const mandar = () => guardarArquivo(referenciaDeArquivo(celular, caminhoNovo('visitas')), foto).then(() => 'chegou')
  // The server needs a moment to notice the closed uploads. A failed attempt yields its error
  // code, so the poll tries again until a photo gets in, which shows that unfinished uploads give
  // their space back.
  await expect.poll(() => mandar().catch(erro => erro.code)).toBe('chegou')
})

// guardado is the record that already exists, or null when the act creates one; muda receives the
// hour and gives the fields the phone tries to write.
test.each<
  [
    oQue: string,
    colecao: string,
    guardado: Record<string, unknown> | null,
    muda: (em: string) => Record<string, unknown>,
  ]
>([
  [
    'reescreve o que o cliente lê',
    'rondas_justificativas',
    { ...ONDE, rondaId: 'r1', hora: '02:00', porUid: 'bia', texto: 'Chuva', em: HA_POUCO },
    () => ({ texto: 'Dormiu' }),
  ],
  [
    'acaba a ronda de outro',
    'rondas_execucoes',
    {
      ...RONDA,
      visivelA: ['bia'],
      iniciadaPorUid: 'bia',
      status: 'em_andamento',
      iniciadaEm: HA_POUCO,
    },
    finalizadaEm => ({ status: 'cancelada', finalizadaEm }),
  ],
  [
    'decide a vistoria de outro',
    'vistorias',
    {
      veiculoId: 'v1',
      motoristaUid: 'bia',
      participantes: ['bia'],
      status: 'Pendente',
      em: HA_POUCO,
    },
    aprovadaEm => ({ status: 'Reprovada', aprovadaEm }),
  ],
  [
    'manda um carro para a oficina',
    'frota_manutencoes',
    null,
    abertaEm => ({ veiculoId: 'v1', status: 'aberta', origem: 'frota', abertaEm }),
  ],
  [
    'bate o ponto de outro num mês que já passou',
    'pontos',
    null,
    () => ({ ...BATIDA, funcionarioId: 'bia', data: '2026-01-05T11:00:00.000Z' }),
  ],
  [
    'gasta no dia seguinte',
    'despesas_campo',
    null,
    em => ({ em, porUid: uid, situacao: 'pendente', valorCentavos: 1, data: somarDias(hoje(), 1) }),
  ],
])('quem mandava na rua e já não manda não %s com uma hora de antes', async (_, colecao, guardado, muda) => {
  await banco.atualizar(CONTA, { role: 'Admin' })
  await esquecerOsDeAntes()
  const gravar = async (hora: string) => {
    // Justifications have an id made of round, day and hour: '02:00' ends in 0200. The stored hora
    // is changed to match, and the two calls use different hours so that each has a record of its
    // own.
    const id = colecao === 'rondas_justificativas' ? `r1_${hoje()}_${hora.replace(':', '')}` : crypto.randomUUID()
    const ref = documentoPorCaminho(celular.banco, `${RAIZ}/${colecao}/${id}`)
    // antes is declared below this function, which works because it is read only when gravar is
    // called.
    if (!guardado) return gravarDocumento(ref, muda(antes))
    await banco.gravar(`${RAIZ}/${colecao}/${id}`, { ...guardado, ...(guardado.hora !== undefined && { hora }) })
    return atualizarDocumento(ref, muda(antes))
  }
  const antes = agoraEmISO()
  // Accepted while the account is still Admin, which shows the write is well formed and that the
  // refusal below comes from the lost access.
  await gravar('02:00')
  await banco.atualizar(CONTA, { ativo: false })
  await expect(gravar('03:00')).rejects.toMatchObject(NEGADO)
})

// Each row gives the document that moves, the field that moves it, the collection written to, the
// permission list that limits the supervisor, and the record to send.
test.each<
  [muda: string, campo: string, colecao: string, limite: string, feito: (em: string) => Record<string, unknown>]
>([
  ['postos/p1', 'clienteId', 'pontos', 'clientesPermitidos', data => ({ ...BATIDA, postoId: 'p1', data })],
  ['funcionarios/ana', 'empresaId', 'pontos', 'empresasPermitidas', data => ({ ...BATIDA, data })],
  ['veiculos/v1', 'empresaId', 'abastecimentos', 'empresasPermitidas', em => ({ em, veiculoId: 'v1', km: null })],
  [
    'postos/p1',
    'clienteId',
    'patrimonio_auditorias',
    'clientesPermitidos',
    abertaEm => ({ abertaEm, postoId: 'p1', clienteId: 'c1', esperados: [], leituras: [] }),
  ],
])('%s mudou de %s: entra em %s o que um supervisor lá fez enquanto era dos seus', async (...caso) => {
  const [muda, campo, colecao, limite, feito] = caso
  await esquecerOsDeAntes()
  await banco.mesclar(`${RAIZ}/${muda}`, { [campo]: 'c1' })
  await banco.atualizar(CONTA, { role: 'Operacional', permissoes: { [limite]: ['c1'] } })
  // Repeated so that preparing the role and its limits leaves no earlier access behind; the only
  // change left to judge is the one made below.
  await esquecerOsDeAntes()
  const antes = agoraEmISO()
  await outroInstante()
  // Só hoje se soube que já o era há semanas.
  await banco.atualizar(`${RAIZ}/${muda}`, { [campo]: 'c2', valeDesde: somarDias(hoje(), -20) })
  // valeDesde dates the move twenty days back, long before antes, yet the record goes in: what
  // counts is when the move was written down, not the day it claims.
  await entregar(colecao, feito(antes))
  await expect(entregar(colecao, feito(daquiAPouco()))).rejects.toMatchObject(NEGADO)
  // The rows share these documents and this account, so the owner and the limits are put back for
  // the next one.
  await banco.atualizar(`${RAIZ}/${muda}`, { [campo]: 'c1' })
  await banco.atualizar(CONTA, { permissoes: {} })
})

test('pelos grupos também: entra o que se fez antes de mudarem, e não mais do que eles então deixavam', async () => {
  await banco.mesclar(`${RAIZ}/veiculos/v1`, { empresaId: 'c1' })
  await banco.gravar(`${RAIZ}/veiculos/v2`, { placa: 'XYZ1D23', empresaId: 'c2' })
  const grupo = `${RAIZ}/grupos/sul`
  await banco.gravar(grupo, { nome: 'Sul', permissoes: { empresasPermitidas: ['c1'] } })
  await banco.atualizar(CONTA, { role: 'Operacional', grupoId: 'sul', permissoes: {} })
  await esquecerOsDeAntes()
  const antes = agoraEmISO()
  await outroInstante()
  const abastecer = (veiculoId: string, em: string) => entregar('abastecimentos', { em, veiculoId, km: null })
  // Only the group changes here, not the account, so the limits that held at antes have to be
  // found through the group.
  await banco.atualizar(grupo, { permissoes: { empresasPermitidas: ['c3'] } })
  await abastecer('v1', antes)
  await expect(abastecer('v1', daquiAPouco())).rejects.toMatchObject(NEGADO)

  // Now the account leaves the group and the group is deleted, but the old hour is still judged by
  // what it allowed then: v1 belongs to c1 and goes in, v2 belongs to c2 and stays out.
  await banco.atualizar(CONTA, { grupoId: null, permissoes: { empresasPermitidas: ['c3'] } })
  await banco.apagar(grupo)
  await abastecer('v1', antes)
  await expect(abastecer('v2', antes)).rejects.toMatchObject(NEGADO)
  await banco.atualizar(CONTA, { permissoes: {} })
})

test('o bem conferido num posto que entretanto passou a outro, e o bem com ele, entra como foi; a baixa, não', async () => {
  const bem = { patrimonio: 'R-1', postoBaseId: 'p1', clienteId: 'c1' }
  await banco.gravar(`${RAIZ}/ativos/r1`, bem)
  await banco.mesclar(`${RAIZ}/postos/p1`, { clienteId: 'c1' })
  await banco.atualizar(CONTA, { role: 'Operacional', permissoes: { clientesPermitidos: ['c1'] } })
  await esquecerOsDeAntes()
  const antes = agoraEmISO()
  await outroInstante()
  // The post and the asset both pass to c2, outside the supervisor's c1, so an event now rests
  // only on what they were at antes.
  await banco.atualizar(`${RAIZ}/postos/p1`, { clienteId: 'c2' })
  await banco.atualizar(`${RAIZ}/ativos/r1`, { clienteId: 'c2' })
  await outroInstante()
  const origem = { tipo: 'posto', id: 'p1', nome: 'Pátio' }
  // The event keeps c1 as its client whatever the hour, as the phone recorded it before the post
  // moved.
  const registrar = (quando: string, tipo: string, destino: object | null = null) =>
    entregar('ativos_eventos', { ativoId: 'r1', patrimonio: 'R-1', quando, tipo, origem, destino, clienteId: 'c1' })
  // The right hour does not help a write-off, and the right type does not help a later hour. A
  // count and a transfer dated antes pass both conditions.
  await expect(registrar(antes, 'baixa')).rejects.toMatchObject(NEGADO)
  await expect(registrar(daquiAPouco(), 'contagem')).rejects.toMatchObject(NEGADO)
  await registrar(antes, 'contagem')
  await registrar(antes, 'transferencia', origem)
  await banco.atualizar(CONTA, { permissoes: {} })
})

test('a ordem de serviço: entra o que se fez nela, com as fotos, e não quem a cancela com uma hora de antes', async () => {
  await banco.atualizar(CONTA, { role: 'Operacional', permissoes: {} })
  await esquecerOsDeAntes()
  const amanha = new Date(Date.now() + 86_400_000).toISOString()
  const item = { id: 'i', texto: 'Poda', obrigatorio: true, feito: false }
  const ordem = {
    situacao: 'execucao',
    responsavelId: uid,
    abertaEm: HA_POUCO,
    iniciadaEm: HA_POUCO,
    fimPrevisto: amanha,
  }
  await banco.gravar(`${RAIZ}/ordens_servico/o1`, { ...ordem, ativa: true, checklist: [item], historico: [] })
  const antes = agoraEmISO()
  await outroInstante()
  await banco.atualizar(CONTA, { ativo: false })
  // Each change appends a history entry with its hour and author. That entry is what dates the
  // change, which is why an otherwise empty one with a later hour is refused below.
  const mudar = (campos: object, em: string) =>
    atualizarDocumento(documentoPorCaminho(celular.banco, `${RAIZ}/ordens_servico/o1`), {
      ...campos,
      historico: unirNaLista({ em, porUid: uid, acao: `Mudou ${Object.keys(campos)}` }),
    })
  await guardarArquivo(
    referenciaDeArquivo(celular, `${RAIZ}/ordens_servico/o1/e1.jpg`),
    new Blob([new Uint8Array([0xff, 0xd8, 0xff, 0xe0])]),
  )
  // The photo goes up first, so the evidence entry points at a file that is already there.
  await mudar({ evidencias: unirNaLista({ id: 'e1', em: antes }) }, antes)
  await expect(mudar({}, daquiAPouco())).rejects.toMatchObject(NEGADO)
  // Cancelling is refused even with an hour from before the cut, while concluding the order with
  // that same hour is accepted at the end.
  await expect(mudar({ situacao: 'cancelada', ativa: false }, antes)).rejects.toMatchObject(NEGADO)
  const marcado = { checklist: [{ ...item, feito: true }] }
  // Ticking the item goes in without a history entry. It comes before the conclusion because the
  // item is marked as mandatory.
  await atualizarDocumento(documentoPorCaminho(celular.banco, `${RAIZ}/ordens_servico/o1`), marcado)
  await mudar({ situacao: 'concluida', ativa: false, executadaEm: antes, concluidaEm: antes }, antes)
})

test('quem só agora cuida de um cliente não escolhe uma hora em que o posto ainda era dele', async () => {
  await banco.atualizar(CONTA, { role: 'Operacional', permissoes: { clientesPermitidos: ['c9'] } })
  await esquecerOsDeAntes()
  const antes = agoraEmISO()
  await outroInstante()
  await banco.atualizar(`${RAIZ}/postos/p1`, { clienteId: 'c2' })
  // The record is dated antes, when the account was limited to c9. The c1 granted here does not
  // reach back to that hour.
  await banco.atualizar(CONTA, { permissoes: { clientesPermitidos: ['c1'] } })
  await expect(entregar('pontos', { ...BATIDA, postoId: 'p1', data: antes })).rejects.toMatchObject(NEGADO)
})
