import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import type { Funcionario } from '@/cadastro/tipos'
import type { ExecucaoChecklist } from '@/campo/checklists/checklistMotor'
import { rotinaDosChecklists } from '@/campo/checklists/rotinaDosChecklists'
import type { ExecucaoVisita } from '@/campo/visitar/tipos'
import { situacaoDaExecucaoVisita } from '@/campo/visitar/visitaEstado'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { agoraEmISO, diaNoFuso, hoje, horaDoInstante, paraMs } from '@/data/calendario/fuso'
import type { Turno } from '@/escalas/tipos'
import type { Ponto, TipoDeBatida } from '@/ponto/tipos'
import { lerDiasParaOlhar } from '@/portal/ponto/servidor/ponto'
import { semAsEmDobro } from '@/rondas/acompanhar/semAsEmDobro'
import { statusDasVoltas } from '@/rondas/programar/rondaProgramacao'
import type { AlteracaoDaRonda, ExecucaoRonda, FotoRonda, Ronda } from '@/rondas/tipos'
import type { Vida } from '../paraTestes'
import { clienteEm, type Mundo } from './mundo'

/** O que cada um fez, à hora certa. */
export interface Verdade {
  batidas: { quem: string; tipo: TipoDeBatida; em: number; dia: Dia }[]
  voltas: {
    id: string
    postoId: string
    dia: Dia
    hora: string
    quem: string
    em: number
    pontos: Map<string, number>
  }[]
  alteracoes: { descricao: string; em: number }[]
  checklists: { id: string; postoId: string; dia: Dia; em: number }[]
  visitas: { rota: string; dia: Dia; postoId: string; chegou: number; saiu: number }[]
}

/** Até aqui é o mesmo minuto: o relógio do servidor só diz os segundos, e o telefone demora a ler a posição. */
const MESMA_HORA_MS = 90_000

const quando = (ms: number | null): string => (ms === null ? 'sem hora' : `${diaNoFuso(ms)} ${horaDoInstante(ms)}`)
const mesmaHora = (guardada: unknown, certa: number): boolean =>
  Math.abs((paraMs(guardada) ?? 0) - certa) < MESMA_HORA_MS

export async function conferir({ casa, balanco: { anotar } }: Vida, { postos, vigilantes }: Mundo, verdade: Verdade) {
  const julgar = (assunto: string, certa: boolean, oQue: string) => anotar(assunto, certa ? 'certas' : 'erradas', oQue)
  const acusar = (assunto: string, acusa: boolean, oQue: string) =>
    anotar(assunto, acusa ? 'acusacoes' : 'certas', oQue)

  /** Quem lê o que se fez é o cliente desse dia; no dia em que o posto passou a outro, qualquer dos dois. */
  const clientesNo = (postoId: string | null, dia: Dia): string[] =>
    [dia, somarDias(dia, -1)].map(quando => clienteEm(postos.find(({ id }) => id === postoId)!, quando))
  const julgarCliente = (oQue: string, postoId: string | null, dia: Dia, clienteId: string | null) =>
    julgar('clientes', clientesNo(postoId, dia).includes(clienteId!), `${oQue} no ${postoId}, ${dia}: ${clienteId}`)

  const batidas = new Set(await casa.ler<Ponto>('pontos'))
  for (const { quem, tipo, em } of verdade.batidas) {
    const dela = [...batidas].filter(b => b.funcionarioId === quem && b.tipo === tipo)
    const achada = dela.find(({ data }) => mesmaHora(data, em))
    if (achada) batidas.delete(achada)
    julgar('batidas', !!achada, `${tipo} de ${quem}, ${quando(em)}`)
  }
  for (const { funcionarioId, tipo, data } of batidas)
    julgar('batidas', false, `${tipo} de ${funcionarioId} a mais, ${quando(paraMs(data))}`)

  const meses = new Set(verdade.batidas.map(({ dia }) => dia.slice(0, 7)))
  for (const { id } of vigilantes)
    for (const mes of meses) {
      const ficha = (await casa.banco.ler<Funcionario>(`${casa.raiz}/funcionarios/${id}`))!
      const contexto = { banco: casa.banco } as Contexto
      const quem = { contexto, ambiente: AMBIENTE_DE_TESTE, uid: '', ficha: { ...ficha, id }, temEmprego: true }
      const dias = await lerDiasParaOlhar({ ...quem, hoje: hoje(), agora: agoraEmISO() }, mes)
      const trabalhou = new Set(verdade.batidas.flatMap(({ quem: dele, dia }) => (dele === id ? dia : [])))
      for (const dia of dias) if (trabalhou.has(dia.dia)) acusar('dias de ponto', true, `${id}: ${JSON.stringify(dia)}`)
      acusar('dias de ponto', false, '')
    }

  const rondas = await casa.ler<Ronda>('rondas')
  const feitas = semAsEmDobro(await casa.ler<ExecucaoRonda>('rondas_execucoes'), rondas)
  julgar('voltas', feitas.length === verdade.voltas.length, `são ${feitas.length} em vez de ${verdade.voltas.length}`)
  for (const { id, postoId, dia, hora, quem, em, pontos } of verdade.voltas) {
    const qual = `volta das ${hora} de ${dia}, ${postoId}`
    const feita = feitas.find(uma => uma.id === id)
    julgar('voltas', !!feita && feita.funcionarioId === quem && mesmaHora(feita.iniciadaEm, em), qual)
    if (!feita) continue
    const passou = feita.passagens.map(({ checkpointId }) => checkpointId).join()
    const certos = feita.passagens.every(passagem => mesmaHora(passagem.em, pontos.get(passagem.checkpointId) ?? 0))
    julgar('pontos das rondas', passou === [...pontos.keys()].join() && certos, `${qual}: ${passou}`)
    const ronda = rondas.find(uma => uma.postoId === postoId)!
    const volta = statusDasVoltas(ronda, feitas, dia, Date.now()).find(uma => uma.hora === hora)
    const { status, atrasada } = volta ?? {}
    acusar('voltas', status !== 'concluida' || !!atrasada, `${qual}: ${status}${atrasada ? ', atrasada' : ''}`)
  }

  for (const { rondaNome, data, foraDaEscala, postoId, clienteId } of feitas) {
    acusar('voltas', !!foraDaEscala, `${rondaNome}, ${data}: fora da escala`)
    julgarCliente('volta', postoId, data, clienteId)
  }
  for (const { postoId, data, clienteId } of await casa.ler<FotoRonda>('rondas_fotos'))
    julgarCliente('foto', postoId, data, clienteId)

  const alteracoes = await casa.ler<AlteracaoDaRonda>('rondas_alteracoes')
  for (const { postoId, data, clienteId } of alteracoes) julgarCliente('alteração', postoId, data, clienteId)
  for (const { descricao, em } of verdade.alteracoes) {
    const contadas = alteracoes.filter(uma => uma.descricao === descricao)
    julgar('alterações', contadas.length === 1 && mesmaHora(contadas[0]!.em, em), `${descricao}: ${contadas.length}`)
  }

  for (const { id, semComparecimento, semFonteDePresenca } of await casa.ler<Turno>('turnos'))
    acusar('turnos', !!(semComparecimento || semFonteDePresenca), `${id}: ${JSON.stringify(semComparecimento)}`)

  const checklists = await casa.ler<ExecucaoChecklist>('checklists_execucoes')
  const modelos = await casa.ler<{ nome: string; postoId: string }>('checklists')
  const preenchidos = new Set(verdade.checklists.map(({ id }) => id))
  for (const { id, postoId, em } of checklists)
    if (!preenchidos.has(id)) julgar('checklists', false, `um a mais no ${postoId}, ${em}`)
  for (const { postoId, data, clienteId } of checklists) julgarCliente('checklist', postoId, data, clienteId)
  for (const { id, postoId, dia, em } of verdade.checklists) {
    const feito = checklists.find(um => um.id === id)
    const naHora = !!feito && mesmaHora(feito.em, em) && feito.data === dia
    // Num telefone que perdeu a hora, e que alguém acertou à mão, já ninguém sabe qual era.
    const oQue = `${postoId}, ${quando(em)}: ${feito?.em}`
    anotar('checklists', naHora ? 'certas' : feito?.paraConferir ? 'abertas' : 'erradas', oQue)
    const dele = modelos.filter(modelo => modelo.postoId === postoId)
    const { dias } = rotinaDosChecklists(dele, checklists, [dia], agoraEmISO())
    const situacao = dias[0]?.itens[0]?.situacao
    acusar('checklists', situacao !== 'no-prazo', `${postoId}, ${dia}: ${situacao}`)
    for (const caminho of feito?.respostas.flatMap(({ fotos }) => fotos) ?? [])
      julgar('fotos', !!(await casa.servidor.arquivos.ler(caminho).catch(() => null)), caminho)
  }

  const rotas = await casa.ler<ExecucaoVisita>('visitas_execucoes')
  const porRota = new Set(verdade.visitas.map(({ rota }) => rota))
  julgar('rotas', rotas.length === porRota.size, `são ${rotas.length} em vez de ${porRota.size}`)
  for (const rota of rotas) {
    const dosPostos = rota.visitas.map(({ postoId }) => clientesNo(postoId, rota.data))
    const certa =
      dosPostos.every(deles => deles.some(id => rota.clientesIds.includes(id))) &&
      rota.clientesIds.every(id => dosPostos.flat().includes(id))
    julgar('clientes', certa, `rota de ${rota.data}: ${rota.clientesIds}`)
    const situacao = situacaoDaExecucaoVisita(rota)
    acusar('rotas', situacao !== 'concluida', `${rota.data}: ${situacao}`)
  }
  for (const { rota, dia, postoId, chegou, saiu } of verdade.visitas) {
    const visita = rotas.find(({ id }) => id === rota)?.visitas.find(uma => uma.postoId === postoId)
    const certa = !!visita && mesmaHora(visita.chegadaEm, chegou) && mesmaHora(visita.saidaEm, saiu)
    julgar('visitas', certa, `${postoId}, ${dia}: ${visita?.chegadaEm} a ${visita?.saidaEm}`)
    for (const caminho of visita?.obrigacoes.flatMap(({ fotos }) => fotos) ?? [])
      julgar('fotos', !!(await casa.servidor.arquivos.ler(caminho).catch(() => null)), caminho)
  }
}
