import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { type Meios, rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { porNaTela } from '@/comunicacao/telefone/servidor/porNaTela'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { agoraEmISO, diaNoFuso, hoje, paraISO } from '@/data/calendario/fuso'
import { ausenciasDaEscalaPorDia, feriasNoDia } from '@/escalas/conferir/ausencias'
import { MAXIMO_DE_DIAS_DA_AUSENCIA } from '@/escalas/jornada/ausenciasPorDia'
import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import { CAMPO } from '@/sessao/permissoes/conjuntos'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { atoresDoAmbiente, quemAindaOuve } from '@/sessao/servidor/quemAlcanca'
import type { RondaSemTrilha } from '../../acompanhar/rondaSemTrilha'
import { ehPontoBase } from '../../programar/rondaProgramacao'
import type { ExecucaoRonda, Ronda } from '../../tipos'
import { alertaDaBase, alertaDoPontoVazio, vazioDesde } from '../alertaDaBase'
import { bemAntesDe } from '../noitesDaRonda'

/**
 * Neste dia não trabalha nenhuma destas pessoas: também quem saiu da empresa e ainda entra no sistema. De quem não tem ficha não
 * se sabe, e conta-se com ela.
 */
async function estaoTodasFora(banco: Banco, raiz: string, pessoas: readonly Ator[], dia: Dia): Promise<boolean> {
  const fichas = pessoas.map(({ perfil }) => perfil?.funcionarioId)
  if (!fichas.length || !fichas.every(id => !!id)) return false
  const delas: Filtro = ['funcionarioId', 'in', fichas]
  const desde = somarDias(dia, -MAXIMO_DE_DIAS_DA_AUSENCIA)
  const [noQuadro, ferias, ocorrencias] = await Promise.all([
    banco.buscar<Funcionario>(`${raiz}/funcionarios`, { filtros: [[CAMPO_ID, 'in', fichas]] }),
    banco.buscar<Ferias>(`${raiz}/ferias`, { filtros: [delas] }),
    banco.buscar<Ocorrencia>(`${raiz}/ocorrencias`, { filtros: [delas, ['data', '>=', desde]] }),
  ])
  return fichas.every(ficha => {
    const dela = ({ funcionarioId }: { funcionarioId: string }) => funcionarioId === ficha
    return (
      noQuadro.some(pessoa => pessoa.id === ficha && !estaAtivaEm(pessoa, dia)) ||
      feriasNoDia(ferias.filter(dela), dia) ||
      ausenciasDaEscalaPorDia(ocorrencias.filter(dela)).has(dia)
    )
  })
}

/** Quem supervisiona a ronda; a operação, se já nenhum deles entra no sistema, e também ela, se hoje estão todos fora. */
async function quemSupervisiona(meios: Meios, ambiente: string, { id, ...dados }: Ronda): Promise<readonly string[]> {
  const escolhidos = dados.alertasBase?.supervisores ?? []
  if (!escolhidos.length) return []
  const pessoas = await atoresDoAmbiente(meios, ambiente)
  const operacao = pessoas
    .filter(quem => temPapel(quem, ...CAMPO) && estaAoAlcance('rondas', quem, { id, dados }))
    .map(({ uid }) => uid)
  const osQueEntram = pessoas.filter(({ uid }) => escolhidos.includes(uid))
  const ouvem = quemAindaOuve(escolhidos, uid => osQueEntram.some(quem => quem.uid === uid), operacao)
  const ninguemTrabalha = await estaoTodasFora(meios.banco, `orgs/${ambiente}`, osQueEntram, hoje())
  return ninguemTrabalha ? [...ouvem, ...operacao] : ouvem
}

async function avisar(t: Transacao, raiz: string, textos: ReadonlyMap<string, string>): Promise<void> {
  for (const [uid, texto] of textos) await porNaTela(t, raiz, uid, { texto, de: 'Rondas', alarme: false })
}

/** Quem sai do ponto base, ou deixa de dar notícia, ouve-o no telefone, e com ele quem o supervisiona. */
async function avisarDeQuemSaiu(meios: Meios, ambiente: string, { id, rondaId }: ExecucaoRonda): Promise<void> {
  const raiz = `orgs/${ambiente}`
  await meios.banco.transacao(async t => {
    const caminho = `${raiz}/rondas_execucoes/${id}`
    const ronda = await t.ler<Ronda>(`${raiz}/rondas/${rondaId}`)
    const execucao = await t.ler<ExecucaoRonda>(caminho)
    const alerta = ronda && execucao && alertaDaBase(ronda, execucao, Date.now())
    if (!alerta) return
    t.atualizar(caminho, { alertasBase: [...(execucao.alertasBase ?? []), { em: agoraEmISO(), tipo: alerta.tipo }] })
    const supervisores = await quemSupervisiona(meios, ambiente, ronda)
    const textos = new Map(supervisores.map(uid => [uid, alerta.aosSupervisores]))
    if (ronda.alertasBase?.avisarVigilante) textos.set(execucao.iniciadaPorUid, alerta.aoVigilante)
    await avisar(t, raiz, textos)
  })
}

const comQuemAvisar = (ronda: Ronda): Ronda | null =>
  ehPontoBase(ronda) && ronda.status !== 'Inativo' && ronda.alertasBase?.ativo && ronda.alertasBase.supervisores?.length
    ? ronda
    : null

/** Onde ninguém veio não há ronda aberta que o diga. */
async function avisarDoPontoVazio(meios: Meios, ambiente: string, ronda: Ronda): Promise<void> {
  const { banco } = meios
  const raiz = `orgs/${ambiente}`
  const agora = Date.now()
  const abriu = vazioDesde(ronda, [], agora)
  if (abriu === null) return
  const acabadas = await banco.buscar<RondaSemTrilha>(`${raiz}/rondas_sem_trilha`, {
    filtros: [
      ['rondaId', '==', ronda.id],
      ['data', '>=', bemAntesDe(diaNoFuso(agora)).de],
      ['finalizadaEm', '>', paraISO(abriu)],
    ],
  })
  // Todos os telefones leem as rondas: o que já se disse fica à parte.
  const caminho = `${raiz}/rondas_pontos_vazios/${ronda.id}`
  await banco.transacao(async t => {
    const dito = await t.ler<{ em: string }>(caminho)
    const texto = alertaDoPontoVazio(ronda, acabadas, dito?.em, agora)
    if (!texto) return
    t.gravar(caminho, { em: agoraEmISO() })
    const supervisores = await quemSupervisiona(meios, ambiente, ronda)
    await avisar(t, raiz, new Map(supervisores.map(uid => [uid, texto])))
  })
}

export default rotinaPorAmbiente({
  quando: '* * * * *',
  async executar({ ambiente }, meios) {
    const { banco } = meios
    const raiz = `orgs/${ambiente}`
    const abertas = await banco.buscar<ExecucaoRonda>(`${raiz}/rondas_execucoes`, {
      filtros: [['status', '==', 'em_andamento']],
    })
    for (const execucao of abertas)
      if (execucao.regra?.tipo === 'permanencia') await avisarDeQuemSaiu(meios, ambiente, execucao)
    const comGente = new Set(abertas.map(({ rondaId }) => rondaId))
    for (const ronda of (await banco.naMemoria(`${raiz}/rondas`, comQuemAvisar)).values())
      if (!comGente.has(ronda.id)) await avisarDoPontoVazio(meios, ambiente, ronda)
  },
})
