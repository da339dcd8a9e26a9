import { colecaoPorCaminho, consulta, lerConsulta, onde, type Restricao } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { AMBIENTE_DE_TESTE, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test } from 'vitest'
import { diasEntre, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'

const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const HORA = 3_600_000
const RECUSADA = { code: 'permission-denied' }
const { servidor } = await entrarNoAmbienteDeTeste('Admin')
const { banco, uids } = servidor
const agora = Date.now()
const hoje = diaNoFuso(agora)
const iso = (ms: number) => new Date(ms).toISOString()
const turno = (de: number, ate: number) => `${horaDoInstante(agora + de * HORA)}–${horaDoInstante(agora + ate * HORA)}`
const diaDe = (de: number) => diaNoFuso(agora + de * HORA)

const funcoes = {
  equipe: (pagina?: PaginaDeTeste) =>
    noServidor<typeof import('./portalEquipeAoVivo.funcao')>('portalEquipeAoVivo', pagina),
  rastro: (pagina?: PaginaDeTeste) =>
    noServidor<typeof import('./portalRastroPosto.funcao')>('portalRastroPosto', pagina),
  eventos: (pagina?: PaginaDeTeste) =>
    noServidor<typeof import('./portalEventosCasa.funcao')>('portalEventosCasa', pagina),
  termo: (pagina?: PaginaDeTeste) =>
    noServidor<typeof import('./portalTermoDoEvento.funcao')>('portalTermoDoEvento', pagina),
  operacao: (pagina?: PaginaDeTeste) =>
    noServidor<typeof import('./portalOperacaoCliente.funcao')>('portalOperacaoCliente', pagina),
}

async function como(papel: PapelDeTeste): Promise<PaginaDeTeste> {
  const pagina = await abrirPagina(servidor, papel)
  onTestFinished(() => pagina.fechar())
  return pagina
}

const guardar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)

/** Uma pessoa com salário, telefone e CPF na ficha, de serviço num posto, com o telefone a dizer onde está. */
async function deServico(id: string, postoId: string, horario: string, dia: string, lat: number) {
  const pessoal = { cpf: '111.444.777-35', tel: '21999990000', salarioCentavos: 250_000 }
  await guardar(`funcionarios/${id}`, { nome: 'José da Silva', cargo: 'Vigilante', empresaId: 'e1', ...pessoal })
  await guardar(`usuarios/conta-${id}`, { uid: `conta-${id}`, role: 'Colaborador', ativo: true, funcionarioId: id })
  const doTurno = { postoId, funcionarioId: id, funcionarioNome: 'José da Silva', funcao: 'Vigilante' }
  await guardar(`turnos/${id}`, { ...doTurno, data: dia, horario, estado: 'confirmado', origem: 'avulso' })
  const aqui = { uid: `conta-${id}`, nome: 'José da Silva', lat, lng: -43.2, precisaoM: 10, em: iso(agora) }
  await guardar(`equipe_localizacoes/conta-${id}`, { ...aqui, role: 'Colaborador' })
  for (const horas of [-9, -1])
    await guardar(`equipe_rastro/conta-${id}_${horas}`, { ...aqui, em: iso(agora + horas * HORA), dia: diaDe(horas) })
}

const geo = { lat: -22.9, lng: -43.2, raioM: 100, bloquearFora: false }
await guardar('clientes/cliente-1', { nome: 'Shopping', cnpj: '11.222.333/0001-81' })
await guardar('clientes/cliente-2', { nome: 'Hospital', cnpj: '11.444.777/0001-61' })
await guardar('postos/p1', { nome: 'Portaria', clienteId: 'cliente-1', geo })
await guardar('postos/p2', { nome: 'Recepção', clienteId: 'cliente-2', geo })
await deServico('a', 'p1', turno(-3, 3), diaDe(-3), -22.9)
await deServico('b', 'p1', turno(-3, 3), diaDe(-3), -22.92)
await deServico('de-folga', 'p1', turno(-10, -4), diaDe(-10), -22.9)
await deServico('do-outro', 'p2', turno(-3, 3), diaDe(-3), -22.9)

const ATE_AGORA = { dataDe: diaDe(-12), dataAte: hoje, iniISO: iso(agora - 12 * HORA), fimISO: iso(agora) }

test('o cliente vê quem está de serviço nos postos dele, e de cada um só o nome, a função e o lugar', async () => {
  const cliente = await como('Cliente')
  // Pedir pelo outro não muda nada.
  for (const clienteId of [undefined, 'cliente-2']) {
    const postos = await funcoes.equipe(cliente)({ clienteId })
    expect(postos.map(({ id, pessoas }) => [id, pessoas.length])).toEqual([['p1', 2]])
    const [perto, longe] = postos[0]!.pessoas.toSorted((a, b) => b.lat - a.lat)
    expect(perto).toMatchObject({ nome: 'José da Silva', papel: 'Vigilante', noPosto: true, precisaoM: 10 })
    expect(longe).toMatchObject({ noPosto: false, distanciaM: expect.closeTo(2224, -1) })
    expect(perto!.chave).not.toBe(longe!.chave)
    expect(JSON.stringify(postos)).not.toMatch(/111\.444|21999990000|250000|conta-|"a"/)
  }
  // Com 5 km de erro, não se lhe diz que o vigilante está longe.
  await banco.atualizar(`${RAIZ}/equipe_localizacoes/conta-b`, { precisaoM: 5_000 })
  const [imprecisa] = (await funcoes.equipe(cliente)({}))[0]!.pessoas.toSorted((a, b) => a.lat - b.lat)
  expect(imprecisa).toMatchObject({ precisaoM: 5_000 })
  expect(imprecisa).not.toHaveProperty('noPosto')
})

test('o rastro é só o das horas do turno, e só dos próprios postos', async () => {
  const rastro = funcoes.rastro(await como('Cliente'))
  const { postoNome, pessoas } = await rastro({ postoId: 'p1', ...ATE_AGORA })
  expect(postoNome).toBe('Portaria')
  // De quem entrou há três horas, o ponto de há uma; de quem saiu há quatro, o de há nove.
  const horas = pessoas.map(({ pontos }) => pontos.map(({ em }) => (Date.parse(em) - agora) / HORA))
  expect(horas.toSorted()).toEqual([[-1], [-1], [-9]])
  await expect(rastro({ postoId: 'p2', clienteId: 'cliente-2', ...ATE_AGORA })).rejects.toThrow('entre os seus')
  await expect(rastro({ postoId: 'p1', ...ATE_AGORA, iniISO: '2020-01-01T00:00:00' })).rejects.toThrow('até 7 dias')
  await expect(rastro({ postoId: 'p1', ...ATE_AGORA, dataDe: hoje, dataAte: diaDe(-48) })).rejects.toThrow(
    'A data final vem antes da inicial.',
  )
})

test('quem mudou de posto é de cada cliente só nas horas em que esteve no dele', async () => {
  await deServico('mudou', 'p3', turno(-10, 2), diaDe(-10), -22.9)
  await banco.apagar(`${RAIZ}/turnos/mudou`)
  await guardar('postos/p3', { nome: 'Doca', clienteId: 'cliente-1', geo })
  await guardar('postos/p4', { nome: 'Portão', clienteId: 'cliente-2', geo })
  const horas = { horaEntrada: horaDoInstante(agora - 10 * HORA), horaSaida: horaDoInstante(agora + 2 * HORA) }
  const dela = { funcionarioId: 'mudou', postoId: 'p3', status: 'Ativo', demo: true }
  await guardar('escalas/mudou', { ...dela, tipoJornada: '12x36', diaBase: diaDe(-10), ...horas })
  const mudanca = { tipo: 'transferencia', postoOrigemId: 'p4', postoDestinoId: 'p3', em: iso(agora - 2 * HORA) }
  for (const postoId of ['p3', 'p4'])
    await guardar(`postos_movimentos/${postoId}`, { ...mudanca, postoId, funcionarioId: 'mudou' })

  const rastro = funcoes.rastro(await como('Operacional'))
  const onde = async (postoId: string, clienteId: string) =>
    (await rastro({ postoId, clienteId, ...ATE_AGORA })).pessoas.map(({ pontos }) =>
      pontos.map(({ em }) => (Date.parse(em) - agora) / HORA),
    )
  expect(await onde('p3', 'cliente-1')).toEqual([[-1]])
  expect(await onde('p4', 'cliente-2')).toEqual([[-9]])

  // Emprestado por um dia: a lotação fica, e quem o vê é o outro.
  const horario = `${horas.horaEntrada}–${horas.horaSaida}`
  const emprestado = { postoId: 'p4', funcionarioId: 'mudou', data: diaDe(-10), horario, remanejoId: 'x' }
  await guardar('turnos/emprestado', { ...emprestado, origem: 'avulso', estado: 'publicado' })
  expect([await onde('p3', 'cliente-1'), await onde('p4', 'cliente-2')]).toEqual([[], [[-9, -1]]])
  for (const posto of ['p3', 'p4']) await banco.atualizar(`${RAIZ}/postos/${posto}`, { status: 'Inativo' })
})

test('da mudança ou da saída digitada dias depois, cada cliente vê as noites que foram suas', async () => {
  const desde = somarDias(hoje, -3)
  const saiu = (encerradaEm: string) => ({
    status: 'Inativo',
    alteracaoDaEscala: { encerradaEm, em: iso(agora), porNome: '', porUid: '' },
  })
  const mudou = { postoId: 'p7', valeDesde: desde }
  for (const [id, mudancas, noOutro] of [
    ['mudado', [mudou], ['-2 22:00']],
    ['saido', [saiu(desde)], []],
    ['mudado-e-saido', [mudou, saiu(hoje)], ['-2 22:00']],
  ] as const) {
    await guardar(`funcionarios/${id}`, { nome: 'Fábio', cargo: 'Vigilante' })
    await guardar(`usuarios/conta-${id}`, { uid: `conta-${id}`, role: 'Colaborador', ativo: true, funcionarioId: id })
    await guardar('postos/p6', { nome: 'Cais', clienteId: 'cliente-1', geo })
    await guardar('postos/p7', { nome: 'Torre', clienteId: 'cliente-2', geo })
    const jornada = { tipoJornada: '12x36', horaEntrada: '19:00', horaSaida: '07:00', diaBase: somarDias(hoje, -4) }
    const dele = { funcionarioId: id, postoId: 'p6', status: 'Ativo', noPostoDesde: somarDias(hoje, -30) }
    await guardar(`escalas/${id}`, { ...dele, ...jornada })
    for (const mudanca of mudancas) await banco.atualizar(`${RAIZ}/escalas/${id}`, mudanca)
    for (const [ha, hora] of [
      [-3, '05:00'],
      [-2, '22:00'],
    ] as const) {
      const dia = somarDias(hoje, ha)
      const onde = { uid: `conta-${id}`, lat: -22.9, lng: -43.2, em: `${dia}T${hora}:00-03:00`, dia }
      await guardar(`equipe_rastro/${id}_${ha}`, onde)
    }
    await servidor.gatilhos.esperar()

    const cliente = await como('Cliente')
    const periodo = { dataDe: desde, dataAte: hoje, iniISO: `${desde}T00:00:00`, fimISO: `${hoje}T00:00:00` }
    const visto = async (clienteId: string, postoId: string) => {
      await banco.mesclar(`${RAIZ}/usuarios/${uids.Cliente}`, { clienteId })
      const { pessoas } = await funcoes.rastro(cliente)({ postoId, ...periodo })
      return pessoas.flatMap(({ pontos }) =>
        pontos.map(({ em }) => `${diasEntre(hoje, em.slice(0, 10))} ${em.slice(11, 16)}`),
      )
    }
    expect([id, await visto('cliente-2', 'p7'), await visto('cliente-1', 'p6')]).toEqual([id, noOutro, ['-3 05:00']])
    await banco.apagar(`${RAIZ}/escalas/${id}`)
  }
  for (const posto of ['p6', 'p7']) await banco.atualizar(`${RAIZ}/postos/${posto}`, { status: 'Inativo' })
})

test('até ao dia em que muda de posto, é do cliente de agora que se vê, ainda que a mudança se tenha marcado há uma semana', async () => {
  await guardar('postos/p11', { nome: 'Cais', clienteId: 'cliente-1', geo })
  await guardar('postos/p12', { nome: 'Torre', clienteId: 'cliente-2', geo })
  await deServico('muda', 'p11', turno(-2, 6), diaDe(-2), -22.9)
  await banco.apagar(`${RAIZ}/turnos/muda`)
  const horas = { horaEntrada: horaDoInstante(agora - 2 * HORA), horaSaida: horaDoInstante(agora + 6 * HORA) }
  const dele = { funcionarioId: 'muda', postoId: 'p11', status: 'Ativo', noPostoDesde: somarDias(hoje, -30) }
  await guardar('escalas/muda', { ...dele, tipoJornada: '12x36', diaBase: diaDe(-2), ...horas })
  await banco.atualizar(`${RAIZ}/escalas/muda`, { postoId: 'p12', valeDesde: somarDias(hoje, 5) })
  await servidor.gatilhos.esperar()
  const livro = await banco.buscar(`${RAIZ}/postos_movimentos`, { filtros: [['funcionarioId', '==', 'muda']] })
  for (const { id } of livro) await banco.atualizar(`${RAIZ}/postos_movimentos/${id}`, { em: iso(agora - 168 * HORA) })

  const equipe = funcoes.equipe(await como('Operacional'))
  const quantos = async (clienteId: string, postoId: string) =>
    (await equipe({ clienteId })).find(({ id }) => id === postoId)!.pessoas.length
  expect([await quantos('cliente-1', 'p11'), await quantos('cliente-2', 'p12')]).toEqual([1, 0])
  await banco.apagar(`${RAIZ}/escalas/muda`)
  for (const posto of ['p11', 'p12']) await banco.atualizar(`${RAIZ}/postos/${posto}`, { status: 'Inativo' })
})

/** Por onde o cliente vê andar a gente de um posto: a latitude de cada um, e há quantas horas. */
const quemVe = (cliente: PaginaDeTeste) => async (postoId: string) => {
  const [aoVivo, rastro] = await Promise.all([
    funcoes.equipe(cliente)({}),
    funcoes.rastro(cliente)({ postoId, ...ATE_AGORA }),
  ])
  const pontos = rastro.pessoas.flatMap(pessoa => pessoa.pontos)
  return {
    agora: aoVivo.find(({ id }) => id === postoId)!.pessoas.map(({ lat }) => lat),
    antes: pontos.map(({ lat, em }) => `${lat} ${(Date.parse(em) - agora) / HORA}`),
  }
}

test('quem adoeceu e tem outra pessoa no lugar não se mostra em casa; se veio afinal, mostram-se as duas', async () => {
  await guardar('postos/p8', { nome: 'Pátio', clienteId: 'cliente-1', geo })
  await deServico('elza', 'p8', turno(-3, 3), diaDe(-3), -22.95)
  await deServico('lauro', 'p8', turno(-3, 3), diaDe(-3), -22.9)
  const cobrir = (estado: string) =>
    banco.atualizar(`${RAIZ}/turnos/lauro`, { estado, cobre: { funcionarioId: 'elza', motivo: 'doenca' } })
  const ve = quemVe(await como('Cliente'))
  await cobrir('publicado')
  expect(await ve('p8')).toEqual({ agora: [-22.9], antes: ['-22.9 -1'] })
  await cobrir('recusado')
  expect(await ve('p8')).toEqual({ agora: [-22.95], antes: ['-22.95 -1'] })
  await cobrir('publicado')
  const entrada = { funcionarioId: 'elza', tipo: 'Entrada', data: iso(agora - 3 * HORA), postoId: 'p8' }
  await guardar('pontos/elza', entrada)
  expect((await ve('p8')).agora.toSorted()).toEqual([-22.9, -22.95])
  await banco.apagar(`${RAIZ}/pontos/elza`)
  expect((await ve('p8')).agora).toEqual([-22.9])
  // Onde não há relógio, di-lo quem marca a presença.
  await banco.atualizar(`${RAIZ}/turnos/elza`, { presencaManual: iso(agora) })
  expect((await ve('p8')).agora.toSorted()).toEqual([-22.9, -22.95])
  await banco.atualizar(`${RAIZ}/postos/p8`, { status: 'Inativo' })
})

test('o emprestado de boca vê-se onde disse ao relógio que cobria, desde a entrada até à saída, e não no seu posto', async () => {
  await guardar('postos/p9', { nome: 'Guarita', clienteId: 'cliente-1', geo })
  await guardar('postos/p10', { nome: 'Praça', clienteId: 'cliente-1', geo })
  await deServico('ivo', 'p9', turno(-10, 2), diaDe(-10), -22.9)
  const ve = quemVe(await como('Cliente'))
  const bater = async (tipo: string, ha: number, postoId: string, cobre = false) => {
    const cobertura = { origem: 'relogio', postoId, dia: diaDe(-ha), noLugarDeId: null, noLugarDeNome: null }
    const batida = { funcionarioId: 'ivo', tipo, postoId, data: iso(agora - ha * HORA), ...(cobre && { cobertura }) }
    await guardar(`pontos/ivo-${ha}`, batida)
    await servidor.gatilhos.esperar()
  }
  const ninguem = { agora: [], antes: [] }
  expect([await ve('p9'), await ve('p10')]).toEqual([{ agora: [-22.9], antes: ['-22.9 -9', '-22.9 -1'] }, ninguem])
  await bater('Entrada', 8, 'p10', true)
  expect([await ve('p9'), await ve('p10')]).toEqual([ninguem, { agora: [-22.9], antes: ['-22.9 -1'] }])
  await bater('Saída', 0.5, 'p10')
  expect([await ve('p9'), await ve('p10')]).toEqual([ninguem, { agora: [], antes: ['-22.9 -1'] }])
  // De lá voltou ao seu.
  await bater('Entrada', 0.2, 'p9')
  expect([await ve('p9'), await ve('p10')]).toEqual([
    { agora: [-22.9], antes: [] },
    { agora: [], antes: ['-22.9 -1'] },
  ])
  for (const posto of ['p9', 'p10']) await banco.atualizar(`${RAIZ}/postos/${posto}`, { status: 'Inativo' })
})

test('ninguém é seguido depois de bater a saída, nem no dia em que não veio, nem depois do contrato', async () => {
  const equipe = funcoes.equipe(await como('Cliente'))
  const quantos = async () => (await equipe({})).map(({ pessoas }) => pessoas.length)
  expect(await quantos()).toEqual([2])
  const saida = { funcionarioId: 'a', tipo: 'Saída', data: iso(agora - HORA / 2), metodo: 'facial' }
  await guardar('pontos/saida', saida)
  expect(await quantos()).toEqual([1])
  const dia = diaDe(-3)
  await guardar(`frequencia_ajustes/b_${dia}`, { funcionarioId: 'b', data: dia, status: 'atestado' })
  expect(await quantos()).toEqual([0])
  await banco.apagar(`${RAIZ}/pontos/saida`)
  await banco.apagar(`${RAIZ}/frequencia_ajustes/b_${dia}`)
  await guardar('contratos/k', { clienteId: 'cliente-1', status: 'Encerrado' })
  expect(await quantos()).toEqual([])
  await banco.atualizar(`${RAIZ}/contratos/k`, { status: 'Ativo' })
  expect(await quantos()).toEqual([2])
  // Trabalha-se até ao último dia, também se alguém o confirma antes; e quem só o anunciou ainda pode voltar atrás.
  const encerrar = (id: string, tipo: string, horas: number, dataEfeito: string | null = null) =>
    guardar(`contratos_encerramentos/${id}`, { contratoId: 'k', tipo, quando: iso(agora + horas * HORA), dataEfeito })
  await encerrar('n', 'notificado', -72, diaDe(-48))
  expect(await quantos()).toEqual([2])
  await encerrar('n', 'notificado', -72, diaDe(48))
  await encerrar('k', 'concluido', -49)
  expect(await quantos()).toEqual([2])
  await encerrar('n', 'notificado', -72)
  expect(await quantos()).toEqual([])
  // O que passou a outro cliente continua, mas já não é por este que a equipe aqui está: os postos eram do que acabou.
  const postos = await banco.buscar(`${RAIZ}/postos`, { filtros: [['clienteId', '==', 'cliente-1']] })
  for (const { id } of postos) await banco.atualizar(`${RAIZ}/postos/${id}`, { contratoId: 'k' })
  await guardar('contratos/passou', { clienteId: 'cliente-1', status: 'Ativo' })
  expect(await quantos()).toEqual([2])
  await banco.atualizar(`${RAIZ}/contratos/passou`, { clienteId: 'cliente-3', valeDesde: `${hoje.slice(0, 7)}-01` })
  expect(await quantos()).toEqual([])
  for (const id of ['k', 'passou']) await banco.apagar(`${RAIZ}/contratos/${id}`)
  for (const id of ['k', 'n']) await banco.apagar(`${RAIZ}/contratos_encerramentos/${id}`)
  // De quem só tem um contrato que ainda lhe há de passar, não se sabe de nenhum que tenha acabado.
  await guardar('contratos/vira', { clienteId: 'cliente-3', status: 'Ativo' })
  const valeDesde = `${proximaCompetencia(hoje.slice(0, 7))}-01`
  await banco.atualizar(`${RAIZ}/contratos/vira`, { clienteId: 'cliente-1', valeDesde })
  expect(await quantos()).toEqual([2])
  await banco.apagar(`${RAIZ}/contratos/vira`)
})

test('uma hora sem fuso é a do relógio do negócio', async () => {
  const rastro = funcoes.rastro(await como('Cliente'))
  const ha1 = agora - HORA
  const dia = diaNoFuso(ha1)
  const hora = horaDoInstante(ha1)
  const { pessoas } = await rastro({
    postoId: 'p1',
    dataDe: dia,
    dataAte: dia,
    iniISO: `${dia}T${hora}:00`,
    fimISO: `${dia}T${hora}:59.999`,
  })
  expect(pessoas).toHaveLength(2)
})

test('a equipe escolhe o cliente, dentro dos seus limites; quem não abre a tela não recebe nada', async () => {
  const operacional = funcoes.equipe(await como('Operacional'))
  await expect(operacional({})).rejects.toThrow('Escolha o cliente.')
  expect(await operacional({ clienteId: 'cliente-2' })).toMatchObject([{ id: 'p2', pessoas: [{}] }])
  // No mesmo posto há gente de várias empresas.
  await banco.mesclar(`${RAIZ}/usuarios/${uids.Operacional}`, { permissoes: { empresasPermitidas: ['e2'] } })
  expect(await operacional({ clienteId: 'cliente-2' })).toMatchObject([{ id: 'p2', pessoas: [] }])
  await banco.mesclar(`${RAIZ}/usuarios/${uids.Operacional}`, { permissoes: { clientesPermitidos: ['cliente-1'] } })
  await expect(operacional({ clienteId: 'cliente-2' })).rejects.toMatchObject(RECUSADA)
  const colaborador = funcoes.equipe(await como('Colaborador'))
  await expect(colaborador({ clienteId: 'cliente-1' })).rejects.toMatchObject(RECUSADA)
})

test('das noites, o cliente vê a equipe com o CPF escondido, e o que lhe cobram; nunca o que se paga', async () => {
  await guardar('eventos_clientes/c1', { nome: 'Shopping Eventos', cnpj: '11222333000181' })
  await guardar('eventos_clientes/c2', { nome: 'Hospital', cnpj: '11444777000161' })
  await guardar('prestadores/ana', { nome: 'Ana Lima', cpf: '529.982.247-25', telefone: '21988887777' })
  const escalado = { prestadorId: 'ana', nome: 'Ana Lima', funcao: 'Vigilante', confirmacao: 'confirmado' }
  const noite = {
    nome: 'Feira',
    localNome: 'Salão',
    data: hoje,
    horaInicio: '20:00',
    horaFim: '02:00',
    vagas: [
      { funcao: 'Vigilante', quantidade: 3 },
      { funcao: 'Vigilante', quantidade: 1 },
    ],
    escalados: [escalado, { ...escalado, prestadorId: 'beto', nome: 'Beto', confirmacao: 'convidado' }],
    status: 'Confirmado',
    assinaturaToken: 'segredo',
  }
  for (const [id, clienteId] of [
    ['n1', 'c1'],
    ['n2', 'c2'],
  ]) {
    await guardar(`eventos/${id}`, { ...noite, clienteId, localId: `casa-${id}` })
    const vaga = { i: 0, funcao: 'Vigilante', diariaCentavos: 18_000, cobradoCentavos: 29_000 }
    await guardar(`eventos_valores/${id}`, { localId: `casa-${id}`, data: hoje, vagas: [vaga], escalados: [] })
  }
  const passagem = { eventoId: 'n1', localId: 'casa-n1', eventoData: hoje, pessoaNome: 'Rui', empresaNome: 'Som' }
  for (const [n, tipo] of ['entrada', 'saida', 'entrada'].entries())
    await guardar(`terceiros_acessos/t${n}`, { ...passagem, credencialId: 'x', tipo, em: iso(agora + n * 60_000) })

  const cliente = await como('Cliente')
  const periodo = { inicio: hoje, fim: hoje, clienteId: 'cliente-2' }
  const eventos = await funcoes.eventos(cliente)(periodo)
  expect(eventos).toMatchObject([
    {
      id: 'n1',
      temTermo: false,
      equipe: {
        totalDaEquipe: 1,
        porFuncao: [{ funcao: 'Vigilante', naEquipe: 1, contratado: 4 }],
        pessoas: [{ nome: 'Ana Lima', cpf: '***.982.247-**' }],
      },
      acessos: [{ dentro: false }, { dentro: true, saida: null }],
    },
  ])
  expect(JSON.stringify(eventos)).not.toMatch(/segredo|18000|29000|21988887777|529\.982/)

  // A de ontem, que ninguém encerrou: com um check-in já se sabe quem faltou; sem nenhum, a porta pode estar sem rede.
  const ontem = somarDias(hoje, -1)
  const confirmados = [escalado, { ...escalado, prestadorId: 'caio', nome: 'Caio' }]
  const deOntem = {
    ...noite,
    data: ontem,
    horaFim: '23:00',
    clienteId: 'c1',
    localId: 'casa-n1',
    escalados: confirmados,
  }
  await guardar('eventos/n3', deOntem)
  const equipeDeOntem = async () =>
    (await funcoes.eventos(cliente)({ inicio: ontem, fim: ontem }))[0]?.equipe.pessoas.map(({ nome }) => nome)
  expect(await equipeDeOntem()).toEqual(['Ana Lima', 'Caio'])
  await guardar('eventos_presencas/n3__ana', { ...escalado, eventoId: 'n3', prestadorNome: 'Ana Lima', saidaEm: null })
  expect(await equipeDeOntem()).toEqual(['Ana Lima'])

  const termo = funcoes.termo(cliente)
  await expect(termo({ eventoId: 'n1' })).rejects.toThrow('quando a noite se encerra')
  await expect(termo({ eventoId: 'n2', clienteId: 'cliente-2' })).rejects.toThrow('entre os seus')
  await banco.atualizar(`${RAIZ}/eventos/n1`, { status: 'Encerrado', encerradoEm: iso(agora) })
  const presenca = { eventoId: 'n1', prestadorId: 'ana', prestadorNome: 'Ana Lima', cpf: '529.982.247-25' }
  await guardar('eventos_presencas/n1__ana', {
    ...presenca,
    funcao: 'Vigilante',
    diariaCentavos: 18_000,
    entradaEm: iso(agora),
    saidaEm: null,
  })
  const lido = await termo({ eventoId: 'n1' })
  expect(lido).toMatchObject({ equipe: [{ cpf: '***.982.247-**' }], resumo: { totalGeralCentavos: 29_000 } })
  expect(JSON.stringify(lido)).not.toMatch(/segredo|18000|529\.982/)

  // Também o de quem só depois de a casa assinar se soube que chegou, ou a que horas.
  const [em, hash] = [iso(agora - HORA), 'h']
  const eram = lido.equipe.map(pessoa => ({ ...pessoa, cpf: '529.982.247-25', entrada: em }))
  await guardar('eventos_assinaturas/n1-casa', { eventoId: 'n1', ponta: 'casa', em, equipe: eram })
  await banco.atualizar(`${RAIZ}/eventos/n1`, { assinaturaLocal: { nome: 'Rita', em, hash } })
  const tarde = { ...presenca, prestadorId: 'rui', prestadorNome: 'Rui', funcao: 'Vigilante', entradaEm: iso(agora) }
  await guardar('eventos_presencas/n1__rui', { ...tarde, saidaEm: null, criadoEm: new Date(agora) })
  const assinado = await termo({ eventoId: 'n1' })
  const escondido = [{ cpf: '***.982.247-**' }]
  expect(assinado).toMatchObject({ equipe: escondido, chegaramDepois: escondido, mudaramDepois: escondido })
  expect(JSON.stringify(assinado)).not.toContain('529.982')
})

test('das visitas e dos checklists, só o que se fez nos postos dele e se combinou mostrar', async () => {
  const visita = (postoId: string) => ({
    postoId,
    chegadaEm: iso(agora - HORA),
    saidaEm: iso(agora - HORA / 2),
    obrigacoes: [
      { nome: 'Livro', feitaEm: iso(agora), fotoUrl: null, fotos: [] },
      { nome: 'Extintor', feitaEm: null, fotoUrl: null, fotos: [] },
    ],
  })
  const rota = {
    rotaId: 'r',
    supervisorId: 's',
    supervisorNome: 'Adriano',
    data: hoje,
    status: 'concluida',
    trilha: [],
  }
  const dosDois = { clientesIds: ['cliente-1', 'cliente-2'], postosIds: ['p1', 'p2'] }
  await guardar('visitas_execucoes/v1', { ...rota, ...dosDois, visitas: [visita('p1'), visita('p2')] })
  const resposta = { itemId: 'i', nome: 'Portão', tipo: 'conforme', resultado: 'nao-conforme', obs: 'Emperrado' }
  for (const [id, enviarAoCliente, postoId, clienteId] of [
    ['combinado', true, 'p1', 'cliente-1'],
    ['interno', false, 'p1', 'cliente-1'],
    ['do-outro', true, 'p2', 'cliente-2'],
  ] as const) {
    await guardar(`checklists/${id}`, { nome: id, itens: [], enviarAoCliente })
    const feito = { checklistId: id, checklistNome: id, postoId, clienteId, data: hoje, em: iso(agora) }
    await guardar(`checklists_execucoes/${id}`, { ...feito, funcionarioNome: 'Ana', respostas: [resposta] })
  }
  await servidor.gatilhos.esperar()

  const operacao = funcoes.operacao(await como('Cliente'))
  const pedido = { inicio: hoje, fim: hoje, clienteId: 'cliente-2' }
  const { visitas, rotinas } = await operacao(pedido)
  expect(visitas).toMatchObject([
    { postoNome: 'Portaria', supervisor: 'Adriano', permMin: 30, obrigOk: 1, obrigTotal: 2, fotos: [] },
  ])
  expect(rotinas).toMatchObject([
    { id: 'combinado', conformes: 0, totalRespostas: 1, pendencias: [{ nome: 'Portão', obs: 'Emperrado' }] },
  ])
  expect(await operacao({ ...pedido, postos: ['p2'] })).toEqual({ visitas: [], rotinas: [] })

  // O que se preencheu para uso da casa não se abre por se mandar o checklist ao cliente de hoje em diante; e o combinado fica,
  // ainda que o checklist se apague.
  const ontem = somarDias(hoje, -1)
  const interno = (await banco.ler(`${RAIZ}/checklists_execucoes/interno`))!
  await guardar('checklists_execucoes/interno-de-ontem', { ...interno, data: ontem })
  await banco.atualizar(`${RAIZ}/checklists/interno`, { enviarAoCliente: true })
  await banco.apagar(`${RAIZ}/checklists/interno`)
  const mostradas = (await operacao({ ...pedido, inicio: ontem })).rotinas.map(({ id }) => id)
  expect(mostradas.toSorted()).toEqual(['combinado', 'interno'])
})

test('da visita de que só se percebeu o fim mais tarde, o cliente lê quando começou', async () => {
  const dia = somarDias(hoje, -20)
  const as = (hora: string) => `${dia}T${hora}:00.000Z`
  const visita = { postoId: 'p1', chegadaEm: as('10:00'), ultimoSinalNoLocalEm: as('10:14'), obrigacoes: [] }
  const rota = { rotaId: 'r', supervisorId: 's', supervisorNome: 'Adriano', data: dia, status: 'concluida', trilha: [] }
  for (const [id, saidaEm] of [
    ['medida', as('10:15')],
    ['percebida', as('11:30')],
  ])
    await guardar(`visitas_execucoes/${id}`, { ...rota, postosIds: ['p1'], visitas: [{ ...visita, saidaEm }] })
  await servidor.gatilhos.esperar()
  const { visitas } = await funcoes.operacao(await como('Cliente'))({ inicio: dia, fim: dia })
  expect(Object.fromEntries(visitas.map(({ id, chegada, saida, permMin }) => [id, [chegada, saida, permMin]]))).toEqual(
    { 'medida-p1': [as('10:00'), as('10:15'), 15], 'percebida-p1': [as('10:00'), null, null] },
  )
})

test('do posto que passou a outro cliente, cada um vê os dias que foram seus, de pessoas, visitas e checklists', async () => {
  const [antes, depois] = [somarDias(hoje, -3), somarDias(hoje, -2)]
  await guardar('postos/p5', { nome: 'Pátio', clienteId: 'cliente-1', geo })
  await deServico('passou', 'p5', '08:00–16:00', antes, -22.9)
  const turno = (await banco.ler(`${RAIZ}/turnos/passou`))!
  await guardar('turnos/passou-2', { ...turno, data: depois })
  for (const dia of [antes, depois]) {
    const ponto = { uid: 'conta-passou', lat: -22.9, lng: -43.2, em: `${dia}T10:00:00-03:00`, dia }
    await guardar(`equipe_rastro/passou-${dia}`, ponto)
    const visita = { postoId: 'p5', chegadaEm: `${dia}T11:00:00-03:00`, saidaEm: null }
    const daRota = { data: dia, supervisorNome: 'Lia', trilha: [], visitas: [visita], postosIds: ['p5'] }
    // O que já se fez diz o cliente que o posto tinha: só depois se soube que ele passara a outro.
    await guardar(`visitas_execucoes/passou-${dia}`, { ...daRota, clientesIds: ['cliente-1'] })
    const feito = { checklistId: 'combinado', postoId: 'p5', data: dia, em: `${dia}T12:00:00-03:00`, respostas: [] }
    await guardar(`checklists_execucoes/passou-${dia}`, { ...feito, clienteId: 'cliente-1', funcionarioNome: 'Ana' })
  }
  const passar = async (clienteId: string) => {
    await banco.atualizar(`${RAIZ}/postos/p5`, { clienteId, valeDesde: depois })
    await servidor.gatilhos.esperar()
  }
  await passar('cliente-2')

  const periodo = { dataDe: antes, dataAte: depois, iniISO: `${antes}T00:00:00`, fimISO: `${depois}T23:59:59` }
  async function diasDe(pagina: PaginaDeTeste, clienteId: string) {
    const { pessoas } = await funcoes.rastro(pagina)({ postoId: 'p5', clienteId, ...periodo })
    const { visitas, rotinas } = await funcoes.operacao(pagina)({ inicio: antes, fim: depois, clienteId })
    return [...pessoas.flatMap(({ pontos }) => pontos.map(({ em }) => em.slice(0, 10))), ...visitas, ...rotinas].map(
      um => (typeof um === 'string' ? um : um.data),
    )
  }
  const cliente = await como('Cliente')
  const postosDeAntes = noServidor<typeof import('@/escalas/postos/servidor/postosQueMudaram.funcao')>(
    'postosQueMudaram',
    cliente,
  )
  expect(await diasDe(cliente, 'cliente-1')).toEqual([antes, antes, antes])
  // Ainda os escolhe pelo nome, e sabe até quando foi dele: mais nada, nem de quem o tem agora.
  const ateAi = [
    { campo: 'clienteId', ate: antes, valor: 'cliente-1' },
    { campo: 'status', ate: antes, valor: 'Ativo' },
  ]
  expect(await postosDeAntes({})).toEqual([{ id: 'p5', nome: 'Pátio', status: 'Inativo', anteriores: ateAi }])
  await banco.gravar(`${RAIZ}/usuarios/${uids.Operacional}`, {
    ...(await banco.ler(`${RAIZ}/usuarios/${uids.Operacional}`))!,
    permissoes: { clientesPermitidos: ['cliente-2'] },
  })
  const doNovo = await como('Operacional')
  expect(await diasDe(doNovo, 'cliente-2')).toEqual([depois, depois, depois])

  await passar('cliente-1')
  expect((await diasDe(cliente, 'cliente-1')).sort()).toEqual([antes, antes, antes, depois, depois, depois])
  expect(await postosDeAntes({})).toEqual([])
})

test('sem as funções, o cliente só lê o que é dele, e sem o que é da casa e de quem trabalha nela', async () => {
  for (const clienteId of ['cliente-1', 'cliente-2'])
    await guardar(`rondas_execucoes/${clienteId}`, { clienteId, data: hoje, rubricaDataUrl: 'data:,', passagens: [] })
  const daCasa = { perfisDeBeneficio: [{ segredo: 1 }], valeAcimaDaConvencao: [{ segredo: 1 }] }
  await banco.mesclar(`${RAIZ}/postos/p1`, daCasa)
  await banco.mesclar(`${RAIZ}/clientes/cliente-1`, { cobranca: { cobrador: { nome: 'segredo' } } })
  const ponto = { id: 'a', nome: 'Portão', nfc: 'segredo' }
  await guardar('rondas/r', { clienteId: 'cliente-1', checkpoints: [ponto], guardas: [{ nome: 'segredo' }] })
  const cliente = await como('Cliente')
  const ler = (colecao: string, ...restricoes: Restricao[]) =>
    lerConsulta(consulta(colecaoPorCaminho(cliente.banco, `${RAIZ}/${colecao}`), ...restricoes))
  const delas = await ler('rondas_execucoes', onde('clienteId', '==', 'cliente-1'))
  expect(delas.docs.map(ronda => ronda.data())).toEqual([{ clienteId: 'cliente-1', data: hoje, passagens: [] }])
  await expect(ler('rondas_execucoes', onde('clienteId', '==', 'cliente-2'))).rejects.toMatchObject(RECUSADA)
  for (const [colecao, campo] of [
    ['postos', 'clienteId'],
    ['rondas', 'clienteId'],
    ['clientes', CAMPO_ID],
  ] as const) {
    const lidos = (await ler(colecao, onde(campo, '==', 'cliente-1'))).docs.map(doc => doc.data())
    expect([lidos.length > 0, JSON.stringify(lidos)]).toEqual([true, expect.not.stringContaining('segredo')])
  }
  // O contrato diz quanto a empresa gasta para o cumprir.
  for (const colecao of [
    'contratos',
    'avisos',
    'funcionarios',
    'funcionarios_quadro',
    'turnos',
    'equipe_localizacoes',
    'equipe_rastro',
  ])
    await expect(ler(colecao)).rejects.toMatchObject(RECUSADA)
  for (const colecao of ['eventos', 'eventos_presencas', 'prestadores', 'biometria', 'checklists_execucoes'])
    await expect(ler(colecao)).rejects.toMatchObject(RECUSADA)
})
