import {
  atualizarDocumento,
  documentoPorCaminho,
  gravarDocumento,
  lerConsulta,
  onde,
  type Restricao,
} from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { Consulta } from '@nuvem/cliente/referencias'
import type { DadosCrus } from '@nuvem/comum/valores'
import { AMBIENTE_DE_TESTE, SENHA_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import type { Ferias } from '@/afastamentos/tipos'
import { comQuemEstaFora } from '@/campo/acompanhar/hoje/comQuemEstaFora'
import { lerRotaDeVisita } from '@/campo/visitar/leitura'
import { rotasDoDia } from '@/campo/visitar/rotasDoDia'
import type { RotaDeVisita } from '@/campo/visitar/tipos'
import { montarVisitasDaRota } from '@/campo/visitar/visitaEstado'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { updateItem } from '@/data/gravacao/itens'
import { consultaDaPessoa } from '@/data/leituras/portao'
import type { CobrancaDoGestor } from '@/paineis/gestor/tipos'
import { listaDeAtencao, type OQueSeVigia } from '@/rondas/equipe/atencao'
import { atoresDoAmbiente } from '@/sessao/servidor/quemAlcanca'
import { abrirCasa } from './paraTestes'

/* Ana, do norte, e Bia, do sul, trocam de região no dia 15, com a Ana na rua; na semana seguinte a Bia sai de férias. */

const { servidor, pagina, banco, raiz, em, gravar, ler } = await abrirCasa('2027-03-10')
const { nuvem } = pagina
const CLIENTES = { norte: 'c1', sul: 'c2' }
type Regiao = keyof typeof CLIENTES

const rotaDe = (regiao: Regiao, supervisorId: string) => ({
  ...{ nome: regiao, supervisorId, supervisorNome: supervisorId, data: '2027-03-01', diasSemana: [1, 2, 3, 4, 5] },
  ...{ horaInicio: '08:00', obrigacoes: [], status: 'Ativa', checklistId: null, checklistNome: null },
  paradas: [
    {
      ...{ postoId: regiao, postoNome: regiao, clienteId: CLIENTES[regiao], clienteNome: regiao, ordem: 1 },
      ...{ lat: -22.9, lng: -43.2, raioM: 100 },
    },
  ],
})

async function supervisora(nome: string, regiao: Regiao) {
  await gravar(`postos/${regiao}`, { nome: regiao, clienteId: CLIENTES[regiao], status: 'Ativo' })
  await gravar(`funcionarios/${nome}`, { nome, cargo: 'Supervisor', status: 'Ativo', admissao: '2025-01-02' })
  const { uid } = await noServidor<typeof import('@/usuarios/servidor/criarAcesso.funcao')>('criarAcesso', { nuvem })({
    ...{ nome, senha: SENHA_DE_TESTE, role: 'Operacional', email: `${nome}@alfa.example` },
    ...{ grupoId: null, funcionarioId: nome, postoId: null },
  })
  const telefone = new PaginaDeTeste(servidor.endereco)
  afterAll(() => telefone.fechar())
  await telefone.nuvem.autenticacao.entrar(`${nome}@alfa.example`, SENHA_DE_TESTE)
  const naRegiao = (qual: Regiao) => updateItem('usuarios', uid, { permissoes: { postosPermitidos: [qual] } })
  await naRegiao(regiao)
  await gravarDocumento(documentoPorCaminho(pagina.banco, `${raiz}/rotas_visitas/${regiao}`), rotaDe(regiao, nome))
  return {
    uid,
    naRegiao,
    nuvem: telefone.nuvem,
    gravarRota: (id: string, dados: DadosCrus, acao = atualizarDocumento) =>
      acao(documentoPorCaminho(telefone.banco, `${raiz}/visitas_execucoes/${id}`), dados),
    /** O que o telefone dela mostra, com os direitos de agora. */
    async le(colecao: string, ...restricoes: Restricao[]) {
      const ator = (await atoresDoAmbiente(servidor, AMBIENTE_DE_TESTE)).find(um => um.uid === uid)!
      const { crua } = consultaDaPessoa(ator, colecao, ...restricoes)
      return (await lerConsulta(new Consulta(telefone.banco, crua))).docs.map(({ id }) => id)
    },
  }
}

const ana = await supervisora('ana', 'norte')
const bia = await supervisora('bia', 'sul')
const DA_ANA = onde('supervisorId', '==', 'ana')
const nomes = { [ana.uid]: 'ana', [bia.uid]: 'bia', [servidor.uids.Operacional]: 'central' }

for (const [regiao, clienteId] of Object.entries(CLIENTES))
  await gravar(`chamados/${regiao}`, {
    ...{ titulo: regiao, status: 'Aberto', clienteId, postoId: regiao, criadoEm: new Date().toISOString() },
  })
await gravar('config/gestor', { operacoes: { ligado: true } })
await gravar('config/gestor_privado', { responsaveis: { 'operacoes.chamados': [ana.uid, bia.uid] } })

/** De quem é cada chamado, e como acabaram as cobranças de antes. */
async function cobrar() {
  await banco.mesclar(`${raiz}/vezes_do_gestor/operacoes`, { ultimaEm: 0 })
  await noServidor<typeof import('@/paineis/gestor/servidor/gestorAgora.funcao')>('gestorAgora', { nuvem })({
    ...{ orgId: AMBIENTE_DE_TESTE, setor: 'operacoes' },
  })
  const todas = (await ler<CobrancaDoGestor>('gestor_cobrancas')).filter(um => um.reguaId === 'operacoes.chamados')
  const dizer = ({ destinatarioUid, itens }: CobrancaDoGestor) =>
    `${nomes[destinatarioUid]}: ${itens.map(({ chave }) => chave).join(' ')}`
  return {
    abertas: todas
      .filter(({ situacao }) => situacao === 'aberta')
      .map(dizer)
      .sort(),
    fechadas: todas.flatMap(({ motivoEncerramento = [] }) => motivoEncerramento),
  }
}

test('quem estava na rua acaba a sua rota, e ninguém passa por ter resolvido o que ficou à outra', async () => {
  em('2027-03-15', '09:00')
  const comecada = {
    ...{ rotaId: 'norte', rotaNome: 'norte', supervisorId: 'ana', supervisorNome: 'ana', clientesIds: ['c1'] },
    ...{ data: hoje(), iniciadaEm: agoraEmISO(), finalizadaEm: null, status: 'em_andamento', trilha: [] },
    visitas: montarVisitasDaRota(rotaDe('norte', 'ana')),
  }
  await ana.gravarRota('v1', comecada, gravarDocumento)
  expect((await cobrar()).abertas).toEqual(['ana: norte', 'bia: sul'])

  const NO_NOME_DELA = onde('responsavelUid', '==', ana.uid)
  await gravar('checklists_acoes/extintor', {
    ...{ status: 'aberta', responsavelUid: ana.uid, postoId: 'norte', clienteId: 'c1', itemNome: 'Extintor' },
  })

  em('2027-03-15', '10:00')
  await ana.naRegiao('sul')
  await bia.naRegiao('norte')
  await servidor.gatilhos.esperar()
  expect(await ana.le('visitas_execucoes', DA_ANA)).toEqual(['v1'])
  expect(await ana.le('rotas_visitas', DA_ANA)).toEqual(['norte'])
  // Das outras, só as da região que agora é sua.
  expect(await ana.le('rotas_visitas')).toEqual(['sul'])
  expect(await ana.le('visitas_execucoes')).toEqual([])
  await ana.gravarRota('v1', { ultimaPosicao: null })
  // O que a central pôs no nome dela é dela até o passarem a outra.
  expect(await ana.le('checklists_acoes', NO_NOME_DELA)).toEqual(['extintor'])
  const tratar = noServidor<typeof import('@/campo/checklists/servidor/tratativaDoChecklist.funcao')>(
    'tratativaDoChecklist',
    { nuvem: ana.nuvem },
  )
  await tratar({ acao: 'resolver', acaoId: 'extintor', texto: 'Trocado.', fotos: [], videos: [] })

  expect(await cobrar()).toEqual({
    abertas: ['ana: sul', 'bia: norte'],
    fechadas: ['outro-responsavel', 'outro-responsavel'],
  })
})

test('nas férias de uma, a rota dela não passa por esquecida, e o que só ela ouvia chega a quem trabalha', async () => {
  const rotas = async () => (await ler<RotaDeVisita>('rotas_visitas')).map(rota => lerRotaDeVisita(rota, rota.id))
  await updateItem('rotas_visitas', 'norte', { supervisorId: 'bia', supervisorNome: 'bia' })
  await updateItem('rotas_visitas', 'sul', { supervisorId: 'ana', supervisorNome: 'ana' })
  await gravar('ferias/bia', { funcionarioId: 'bia', inicio: '2027-03-22', fim: '2027-04-10', status: 'Programada' })

  em('2027-03-22', '09:00')
  const atencao = async () => {
    const ausencias = { ocorrencias: [], ferias: await ler<Ferias>('ferias'), funcionarios: [], lotacoes: [] }
    const nada = { rondas: [], execucoes: [], vistorias: [], checklists: [], checklistsFeitos: [], posicoes: [] }
    const vigiado = { ...nada, rotas: comQuemEstaFora(rotasDoDia(await rotas(), [], hoje()), ausencias, hoje()) }
    return listaDeAtencao(
      { ...vigiado, baterias: new Map(), equipes: new Map() } satisfies OQueSeVigia,
      Date.now(),
    ).map(um => um.texto)
  }
  const DA_QUE_TRABALHA = 'Rota de visitas de ana (prevista 08:00) ainda não foi iniciada.'
  expect((await atencao()).sort()).toEqual([
    DA_QUE_TRABALHA,
    'Rota de visitas sem ninguém: bia está fora hoje. Passe-a a outra pessoa.',
  ])
  expect((await cobrar()).abertas).toEqual(['ana: sul', 'bia: norte', 'central: norte'])

  // A Ana cobre-a, sem mudar de região: a rota aparece no telefone dela.
  await updateItem('rotas_visitas', 'norte', { supervisorId: 'ana', supervisorNome: 'ana' })
  expect((await ana.le('rotas_visitas', DA_ANA)).sort()).toEqual(['norte', 'sul'])
  expect(await atencao()).toEqual([DA_QUE_TRABALHA])

  em('2027-04-11', '09:00')
  const dentista = { motivo: 'atestado-horas', status: 'Atestado', horaInicio: '09:00', horaFim: '10:00' }
  await gravar('ocorrencias/dentista', { ...dentista, funcionarioId: 'bia', data: '2027-04-11' })
  expect((await cobrar()).abertas).toEqual(['ana: sul', 'bia: norte'])
})
