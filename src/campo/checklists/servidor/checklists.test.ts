import { guardarArquivo, listarArquivos, referenciaDeArquivo } from '@nuvem/cliente/arquivos'
import { apagarDocumento, documentoPorCaminho, gravarDocumento, lerDocumento, novoLote } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { Instante } from '@nuvem/comum/valores'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes, retomarOsGatilhos } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { assinaturaDeExemplo } from '@/data/demonstracao/foto'
import type { AcaoDoChecklist } from '../acoes'
import type { ExecucaoChecklist, ItemDaExecucao } from '../checklistMotor'

const smtp = await abrirSmtpDeTeste()
const servidor = await abrirServidorDosTestes({
  variaveis: { ...smtp.variaveis, SAIDA_LIBERADA: '127.0.0.1' },
  enderecoPublico: 'https://atalaia.example',
})
const { uids, banco, gatilhos } = servidor
const RAIZ = 'orgs/alfa'
const NEGADO = { code: 'permission-denied' }
const [guarda, central, financeiro, estranho] = [
  await abrirPagina(servidor, 'Colaborador'),
  await abrirPagina(servidor, 'Operacional'),
  await abrirPagina(servidor, 'Financeiro'),
  new PaginaDeTeste(servidor.endereco),
]
afterAll(async () => {
  await Promise.all([guarda, central, financeiro, estranho].map(pagina => pagina.fechar()))
  await smtp.fechar()
})
beforeEach(() => void Object.assign(smtp, { cartas: [], modo: 'aceita' }))

const em = (pagina: PaginaDeTeste, caminho: string) => documentoPorCaminho(pagina.banco, `${RAIZ}/${caminho}`)
const tratativa = ({ nuvem }: PaginaDeTeste) =>
  noServidor<typeof import('./tratativaDoChecklist.funcao')>('tratativaDoChecklist', { nuvem })
const relatorioPublico = noServidor<typeof import('./relatorioDoChecklistPublico.funcao')>(
  'relatorioDoChecklistPublico',
  { nuvem: estranho.nuvem },
)
const lerAcoes = (execId: string) =>
  banco.buscar<AcaoDoChecklist>(`${RAIZ}/checklists_acoes`, { filtros: [['execId', '==', execId]] })
const lerExecucao = (id: string) => banco.ler<ExecucaoChecklist>(`${RAIZ}/checklists_execucoes/${id}`)

const falha = (itemId: string, resto: Partial<ItemDaExecucao> = {}) => ({
  itemId,
  nome: `Item ${itemId}`,
  secao: null,
  tipo: 'conforme',
  resultado: 'nao-conforme',
  ok: false,
  valor: null,
  obs: 'Quebrado',
  fotos: [],
  fotoUrl: null,
  videos: [],
  critico: false,
  peso: 1,
  ...resto,
})

async function preencher(pagina: PaginaDeTeste, id: string, resto: object = {}) {
  const lote = novoLote(pagina.banco)
  const execucao = {
    versao: 2,
    checklistId: 'm1',
    checklistNome: 'Abertura',
    data: hoje(),
    em: agoraEmISO(),
    funcionarioUid: 'outro',
    funcionarioNome: 'Outro',
    postoId: 'p1',
    clienteId: 'c2',
    respostas: [],
    ...resto,
  }
  const { postoId, clienteId } = execucao
  lote.gravar(em(pagina, `checklists_execucoes/${id}`), execucao)
  lote.gravar(em(pagina, `checklists_assinaturas/${id}`), {
    dataUrl: assinaturaDeExemplo('Ana'),
    postoId,
    clienteId,
  })
  await lote.confirmar()
  await gatilhos.esperar()
}

await banco.mesclar(`${RAIZ}/usuarios/${uids.Operacional}`, { email: 'central@atalaia.example' })
await banco.gravar(`${RAIZ}/postos/p1`, { nome: 'Portaria', clienteId: 'c1' })
await banco.gravar(`${RAIZ}/clientes/c1`, { nome: 'Condomínio', email: 'sindico@c1.example' })
await banco.gravar(`${RAIZ}/clientes/c2`, { nome: 'Outro', email: 'alheio@c2.example' })
await banco.gravar(`${RAIZ}/checklists/m1`, { nome: 'Abertura', postoId: 'p1', itens: [], enviarAoCliente: false })

test('o modelo é de quem o criou; a execução, de quem a fez, e não muda mais', async () => {
  const modelo = { nome: 'Meu', itens: [], criadoPorUid: 'forjado', criadoPorNome: 'Forjado' }
  await gravarDocumento(em(central, 'checklists/meu'), modelo)
  expect(await banco.ler(`${RAIZ}/checklists/meu`)).toMatchObject({ criadoPorUid: uids.Operacional })
  await expect(gravarDocumento(em(guarda, 'checklists/meu'), { nome: 'X' }, { merge: true })).rejects.toMatchObject(
    NEGADO,
  )
  await expect(gravarDocumento(em(financeiro, 'checklists/dele'), modelo)).rejects.toMatchObject(NEGADO)

  await preencher(guarda, 'e1')
  expect(await lerExecucao('e1')).toMatchObject({
    funcionarioUid: uids.Colaborador,
    visivelA: [uids.Colaborador, 'p1'],
    clienteId: 'c1',
  })
  await expect(
    gravarDocumento(em(guarda, 'checklists_execucoes/e1'), { em: 'x' }, { merge: true }),
  ).rejects.toMatchObject(NEGADO)
  await expect(preencher(central, 'e1')).rejects.toMatchObject(NEGADO)
  expect((await lerDocumento(em(guarda, 'checklists_execucoes/e1'))).exists()).toBe(true)
  await preencher(central, 'e2', { postoId: 'p1' })
  // Sem ser um login do posto, o guarda só lê o que fez.
  expect((await lerDocumento(em(guarda, 'checklists_execucoes/e2'))).exists()).toBe(false)
  await expect(gravarDocumento(em(central, 'checklists_acoes/x'), {})).rejects.toMatchObject(NEGADO)
})

test('só se apaga o checklist que nenhuma rota por fazer pede', async () => {
  await banco.gravar(`${RAIZ}/checklists/da-rota`, { nome: 'Supervisão', itens: [], criadoPorUid: uids.Operacional })
  const rotas = [{ diasSemana: [1], data: '2026-01-05' }, { data: hoje() }, { data: '2026-01-05' }]
  for (const [i, rota] of rotas.entries())
    await banco.gravar(`${RAIZ}/rotas_visitas/r${i}`, { diasSemana: [], ...rota, checklistId: 'da-rota' })
  const apagar = () => apagarDocumento(em(central, 'checklists/da-rota'))
  await expect(apagar()).rejects.toThrow('2 rotas de visita pedem este checklist: escolha outro nelas antes.')
  for (const id of ['r0', 'r1']) await banco.atualizar(`${RAIZ}/rotas_visitas/${id}`, { checklistId: 'm1' })
  await apagar()
  expect(await banco.ler(`${RAIZ}/checklists/da-rota`)).toBeNull()
})

test('no telefone do posto, o checklist é de quem disse o nome, e sem ele não entra', async () => {
  const perfil = `${RAIZ}/usuarios/${uids.Colaborador}`
  const { funcionarioId = null } = (await banco.ler<{ funcionarioId?: string }>(perfil))!
  await banco.mesclar(perfil, { funcionarioId: null, postoId: 'p1' })
  await banco.gravar(`${RAIZ}/turnos/t1`, { funcionarioId: 'ana', funcionarioNome: 'Ana', postoId: 'p1', data: hoje() })
  const ana = { funcionarioNome: 'Ana', funcionarioId: 'ana' }
  await preencher(guarda, 'da-ana', ana)
  expect(await lerExecucao('da-ana')).toMatchObject({ ...ana, funcionarioUid: uids.Colaborador })
  for (const dito of [{ funcionarioNome: '' }, { ...ana, funcionarioNome: 'Bia' }])
    await expect(preencher(guarda, 'de-ninguem', dito)).rejects.toMatchObject(NEGADO)
  await banco.mesclar(perfil, { funcionarioId, postoId: null })
})

test('quem só alcança um cliente preenche o do posto de outro na rota que faz, e só nela', async () => {
  const perfil = `${RAIZ}/usuarios/${uids.Operacional}`
  const dePara = (visitaExecId: string) => preencher(central, `em-${visitaExecId}`, { postoId: 'p1', visitaExecId })
  await banco.mesclar(perfil, { funcionarioId: 'f1', permissoes: { clientesPermitidos: ['c9'] } })
  await banco.gravar(`${RAIZ}/visitas_execucoes/dele`, { supervisorId: 'f1', status: 'em_andamento' })
  await banco.gravar(`${RAIZ}/visitas_execucoes/alheia`, { supervisorId: 'f2', status: 'em_andamento' })
  await dePara('dele')
  await expect(dePara('alheia')).rejects.toMatchObject(NEGADO)
  await banco.mesclar(perfil, { permissoes: { clientesPermitidos: [] } })
  // O gatilho nunca acabaria com um posto que não pode existir.
  await expect(preencher(central, 'torto', { postoId: 'p1/x' })).rejects.toMatchObject(NEGADO)
})

test('cada item que falha abre uma correção só, e o crítico avisa a central uma vez', async () => {
  const respostas = [falha('i1', { critico: true }), falha('i2'), { ...falha('i3'), resultado: 'conforme', ok: true }]
  await preencher(guarda, 'falhou', { respostas })
  expect((await lerAcoes('falhou')).map(({ id }) => id)).toEqual(['falhou-i1', 'falhou-i2'])
  expect(smtp.cartas).toHaveLength(1)
  expect(smtp.cartas[0]!.para).toContain('central@atalaia.example')
  expect(smtp.cartas[0]!.texto).toContain('a assinatura de quem fez')
  await tratativa(central)({ acao: 'abrir', execId: 'falhou' })
  expect(await lerAcoes('falhou')).toHaveLength(2)
  await expect(tratativa(guarda)({ acao: 'abrir', execId: 'falhou' })).rejects.toMatchObject(NEGADO)
})

test('a correção passa a alguém, que a resolve com as fotos dela, e a central a reabre', async () => {
  const acaoId = 'falhou-i1'
  const prazo = somarDias(hoje(), 2)
  const { pessoas } = await tratativa(central)({ acao: 'pessoas', acaoId })
  expect(pessoas.map(({ uid }) => uid)).toContain(uids.Colaborador)
  const provas = {
    acao: 'resolver' as const,
    acaoId,
    texto: '',
    fotos: [`${RAIZ}/checklists/falhou/acao-i1.jpg`],
    videos: [],
  }
  await expect(tratativa(guarda)(provas)).rejects.toMatchObject(NEGADO)
  await expect(
    tratativa(central)({ acao: 'atribuir', acaoId, responsavelUid: uids.Financeiro, prazo }),
  ).rejects.toThrow('não pode receber')
  await tratativa(central)({ acao: 'atribuir', acaoId, responsavelUid: uids.Colaborador, prazo })
  expect((await lerDocumento(em(guarda, `checklists_acoes/${acaoId}`))).data()).toMatchObject({ prazo })

  await expect(tratativa(guarda)({ ...provas, fotos: [] })).rejects.toThrow('Conte o que foi feito')
  await expect(tratativa(guarda)({ ...provas, fotos: [`${RAIZ}/checklists/outra/f.jpg`] })).rejects.toThrow(
    'não são deste',
  )
  await tratativa(guarda)(provas)
  await expect(tratativa(guarda)(provas)).rejects.toThrow('já foi encerrada')
  await tratativa(central)({ acao: 'reabrir', acaoId, texto: 'Voltou a quebrar' })
  const acao = (await lerAcoes('falhou')).find(({ id }) => id === acaoId)
  expect(acao?.historico.map(({ tipo }) => tipo)).toEqual(['aberta', 'atribuida', 'resolvida', 'reaberta'])
  expect(acao).toMatchObject({ status: 'aberta', resolucao: { fotos: provas.fotos } })
})

test('só o servidor sabe se o QR lido é o da placa, e a placa impressa de novo sai igual', async () => {
  const { texto } = await tratativa(central)({ acao: 'qr', modeloId: 'm1' })
  expect(await tratativa(central)({ acao: 'qr', modeloId: 'm1' })).toMatchObject({ texto, nome: 'Abertura' })
  const lido = async (id: string, qr: string) => {
    await preencher(guarda, id, { qrLido: { texto: qr, em: agoraEmISO() } })
    return (await lerExecucao(id))?.qrConferencia
  }
  expect(await lido('qr1', texto)).toBe('conferido')
  expect(await lido('qr2', `${texto.slice(0, -1)}_`)).toBe('nao-confere')
})

test('o checklist que vai ao cliente sai sozinho, uma vez, para o do posto; o de uma visita vai no relatório dela', async () => {
  await banco.gravar(`${RAIZ}/checklists/m2`, { nome: 'Limpeza', itens: [], enviarAoCliente: true })
  await preencher(guarda, 'auto', { checklistId: 'm2' })
  await preencher(guarda, 'na-visita', { checklistId: 'm2', visitaExecId: 'v1' })
  // O de ontem, que só agora teve sinal, foi feito quando ainda era só da casa.
  await banco.gravar(`${RAIZ}/checklists/m3`, { nome: 'Ronda', itens: [] })
  await banco.atualizar(`${RAIZ}/checklists/m3`, { enviarAoCliente: true })
  await preencher(guarda, 'da-casa', { checklistId: 'm3', data: somarDias(hoje(), -1) })
  expect(smtp.cartas.map(({ para }) => para)).toEqual([['sindico@c1.example']])
  expect(smtp.cartas[0]!.texto).toContain('O registro traz a assinatura de quem fez.')
  expect(await lerExecucao('auto')).toMatchObject({ relatorio: { paraMascarado: 'si***@c1.example' } })

  // Sem lugar no modelo, vale o posto de quem o preencheu.
  await banco.mesclar(`${RAIZ}/usuarios/${uids.Colaborador}`, { funcionarioId: 'f9' })
  await banco.gravar(`${RAIZ}/escalas/l9`, { funcionarioId: 'f9', postoId: 'p1', status: 'Ativo' })
  const semLugar = { checklistId: 'm2', postoId: null, clienteId: null }
  await preencher(guarda, 'sem-lugar', semLugar)
  expect(smtp.cartas).toHaveLength(2)
  expect(await lerExecucao('sem-lugar')).toMatchObject({ postoId: 'p1', postoNome: 'Portaria', clienteId: 'c1' })

  // De lá saiu hoje, para um posto de outro cliente: o de ontem não é deste.
  const alteracaoDaEscala = { porUid: 'u', porNome: 'RH', em: agoraEmISO() }
  await banco.gravar(`${RAIZ}/postos/p2`, { nome: 'Doca', clienteId: 'c2' })
  await banco.mesclar(`${RAIZ}/escalas/l9`, { status: 'Inativo', alteracaoDaEscala })
  await banco.gravar(`${RAIZ}/escalas/l10`, {
    funcionarioId: 'f9',
    postoId: 'p2',
    status: 'Ativo',
    criadoEm: Instante.deData(new Date()),
  })
  await preencher(guarda, 'de-ontem', { ...semLugar, data: somarDias(hoje(), -1) })
  expect(await lerExecucao('de-ontem')).toMatchObject({ postoId: 'p1', clienteId: 'c1' })
  expect(smtp.cartas).toHaveLength(2)
})

test('o relatório que o correio em baixo não levou ao cliente sai sozinho quando ele volta', async () => {
  smtp.modo = 'fora'
  await expect(preencher(guarda, 'sem-correio', { checklistId: 'm2' })).rejects.toThrow('A carta ainda não saiu')
  smtp.modo = 'aceita'
  await retomarOsGatilhos(servidor)
  expect(smtp.cartas.map(({ para }) => para)).toEqual([['sindico@c1.example']])
  expect(await lerExecucao('sem-correio')).toMatchObject({ relatorio: { paraMascarado: 'si***@c1.example' } })
})

test('o que chega tarde é do cliente de então, até uma semana atrás, e não vai sozinho a quem já não o é', async () => {
  const mudouHa = async (dias: number) => {
    const posto = `${RAIZ}/postos/mudou-${dias}`
    await banco.gravar(posto, { nome: 'Doca', clienteId: 'c1' })
    await banco.mesclar(posto, { clienteId: 'c2', valeDesde: somarDias(hoje(), -dias) })
    const dito = { checklistId: 'm2', postoId: `mudou-${dias}`, data: somarDias(hoje(), -30) }
    await preencher(central, `ha-${dias}`, dito)
    return (await lerExecucao(`ha-${dias}`))?.clienteId
  }
  expect([await mudouHa(2), await mudouHa(10)]).toEqual(['c1', 'c2'])
  expect(smtp.cartas.map(({ para }) => para)).toEqual([['alheio@c2.example']])
})

test('o relatório vai ao cliente do posto, e só quem pode o abre, com um código', async () => {
  const pasta = `${RAIZ}/checklists/rel`
  // O telefone ainda diz o nome do cliente que o posto já não tinha.
  const clienteNome = 'Outra Empresa'
  await preencher(guarda, 'rel', { clienteNome, respostas: [falha('i1', { fotos: [`${pasta}/a.jpg`] })] })
  const jpg = new Blob([new Uint8Array([0xff, 0xd8, 0xff, 0xe0])])
  for (const foto of ['a', 'tirada'])
    await guardarArquivo(referenciaDeArquivo({ nuvem: guarda.nuvem }, `${pasta}/${foto}.jpg`), jpg)
  // Listada, a pasta daria a um guarda as fotos de todos os postos.
  const todas = referenciaDeArquivo({ nuvem: guarda.nuvem }, `${RAIZ}/checklists`)
  await expect(listarArquivos(todas)).rejects.toThrow('não permite')
  const enviar = ({ nuvem }: PaginaDeTeste) =>
    noServidor<typeof import('./enviarRelatorioDoChecklist.funcao')>('enviarRelatorioDoChecklist', { nuvem })
  await expect(enviar(guarda)({ execId: 'rel' })).rejects.toMatchObject(NEGADO)
  // O posto mudou de mãos: o que se fez antes continua a ser do cliente de então, e o que se há de fazer, do novo.
  await banco.gravar(`${RAIZ}/checklists/do-p1`, { nome: 'Abertura', postoId: 'p1', clienteId: 'c1', itens: [] })
  // Também o que ficou uns dias sem cliente.
  await banco.mesclar(`${RAIZ}/postos/p1`, { clienteId: '' })
  await banco.mesclar(`${RAIZ}/postos/p1`, { clienteId: 'c2' })
  await gatilhos.esperar()
  expect(await banco.ler(`${RAIZ}/checklists/do-p1`)).toMatchObject({ clienteId: 'c2' })
  expect(await enviar(central)({ execId: 'rel' })).toEqual({ paraMascarado: 'si***@c1.example' })
  const token = /relatorio-do-checklist\/(\w+)/.exec(smtp.cartas[0]!.texto)![1]!
  await preencher(guarda, 'tarde', { data: somarDias(hoje(), -1) })
  expect(await lerExecucao('tarde')).toMatchObject({ clienteId: 'c1' })
  expect(await banco.ler(`${RAIZ}/checklists_assinaturas/tarde`)).toMatchObject({ clienteId: 'c1' })

  expect(await relatorioPublico({ acao: 'abrir', token, sessao: '' })).toEqual({ precisaDeCodigo: true })
  const pedir = async (email: string) => {
    smtp.cartas = []
    return relatorioPublico({ acao: 'pedirCodigo', token, email })
  }
  const aoEstranho = await pedir('alheio@c2.example')
  expect(await pedir('Sindico@c1.example')).toEqual(aoEstranho)
  await vi.waitFor(() => expect(smtp.cartas).toHaveLength(1))
  const entrar = async (email: string) => {
    const codigo = /\b\d{6}\b/.exec(smtp.cartas[0]!.texto)![0]
    const { sessao } = await relatorioPublico({ acao: 'confirmar', token, email, codigo })
    return () => relatorioPublico({ acao: 'abrir', token, sessao: sessao! })
  }
  const abrir = await entrar('sindico@c1.example')
  const { relatorio } = await abrir()
  expect(relatorio?.execucao).toMatchObject({
    checklistNome: 'Abertura',
    assinatura: { dataUrl: assinaturaDeExemplo('Ana') },
  })
  expect(JSON.stringify(relatorio)).not.toContain(clienteNome)
  expect(Object.keys(relatorio!.enderecos)).toEqual([`${pasta}/a.jpg`])
  expect((await fetch(servidor.endereco + relatorio!.enderecos[`${pasta}/a.jpg`])).status).toBe(200)

  // Quem só está na lista do cliente também abre, e deixa de abrir quando sai dela.
  const listar = (emails: string[]) =>
    banco.mesclar(`${RAIZ}/contatos_dos_clientes/c1`, { podemAbrirRelatorios: emails })
  await listar(['zelador@c1.example'])
  await pedir('zelador@c1.example')
  await vi.waitFor(() => expect(smtp.cartas).toHaveLength(1))
  const doZelador = await entrar('zelador@c1.example')
  expect((await doZelador()).relatorio).toBeDefined()
  await listar([])
  await expect(doZelador()).rejects.toMatchObject(NEGADO)
  await expect(relatorioPublico({ acao: 'abrir', token: `${token.slice(0, -1)}!`, sessao: '' })).rejects.toThrow(
    'não é válido',
  )
})

test('os checklists que um guarda inventa ficam todos, e não gastam os e-mails de hoje: o link do RH ainda sai', async () => {
  for (let i = 0; i < 30; i++)
    await banco.gravar(`${RAIZ}/usuarios/central${i}`, {
      role: 'Operacional',
      ativo: true,
      email: `central${i}@atalaia.example`,
    })
  const respostas = [falha('i1', { critico: true })]
  const inventados = Array.from({ length: 50 }, (_, i) => `inventado-${i}`)
  await Promise.all(inventados.map(id => preencher(guarda, id, { checklistId: 'm2', respostas })))
  expect((await Promise.all(inventados.map(lerAcoes))).filter(({ length }) => length === 1)).toHaveLength(50)
  const link = { assunto: 'Contrato para assinar', texto: 'Abra o link.' }
  const doRh = { ambiente: 'alfa', aviso: 'assinaturas.link', para: 'novo@pessoa.example', carta: link } as const
  expect(await enviarAviso(servidor, doRh)).toEqual({ ok: true })
})
