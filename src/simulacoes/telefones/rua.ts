import { idDoDocumento, limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import {
  lerModelo,
  notaDoPreenchimento,
  respostasDoChecklist,
  statusDaExecucao,
} from '@/campo/checklists/checklistMotor'
import { caminhoDaFotoDoItem } from '@/campo/checklists/preencher/caminhos'
import { execucaoJaMandada, gravarExecucao, type NovaExecucao } from '@/campo/checklists/preencher/enviarChecklist'
import {
  abrirRascunho,
  chaveDoRascunho,
  esquecerRascunho,
  guardarRascunho,
} from '@/campo/checklists/preencher/rascunho'
import { provaDeLugar } from '@/campo/visitar/cerca'
import { comecarRota } from '@/campo/visitar/comecarRota'
import { caminhoDaFotoDaVisita, gravarPosicao, mudarExecucao, seguirComEste } from '@/campo/visitar/gravarRota'
import { lerRotaDeVisita } from '@/campo/visitar/leitura'
import {
  assinaturaColhida,
  fotosDaObrigacao,
  houveOcorrencia,
  type Passo,
  resumoEscrito,
} from '@/campo/visitar/passosDoPosto'
import { comOsPostosDeHoje, rotasDoDia } from '@/campo/visitar/rotasDoDia'
import { comAsParadasNovas, fechaSozinha, memoriaNova, seguirPosicao } from '@/campo/visitar/seguirPosicao'
import type { ExecucaoVisita, ParadaDaRota, VisitaAoPosto } from '@/campo/visitar/tipos'
import { iniciarOuRetomarVisita, proximaParada } from '@/campo/visitar/visitaEstado'
import { somarDias } from '@/data/calendario/dias'
import { agoraEmISO, agoraEmMs, hoje } from '@/data/calendario/fuso'
import { guardarFotosNaFila } from '@/data/fotos/filaDeFotos'
import { novoDocumento } from '@/data/leituras/referencias'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { temServidor } from '@/data/offline/useTemServidor'
import { idDoCelular } from '@/escalas/batidas/tiposDeBatida'
import { baterPeloCelular } from '@/ponto/bater/celular/baterPeloCelular'
import { ultimasDoAparelho } from '@/ponto/bater/repp'
import { turnoNoAparelho } from '@/ponto/bater/turnoNoAparelho'
import type { TipoDeBatida } from '@/ponto/tipos'
import { comecarRonda, comecarSozinha } from '@/rondas/fazer/comecarRonda'
import { passagensPelaPosicao } from '@/rondas/fazer/confirmarPonto'
import { execucaoCompleta, passagensEmOrdem, pontosSemFoto } from '@/rondas/fazer/encerrarExecucao'
import { comPassagem, mudarVolta, trocarPassagem } from '@/rondas/fazer/gravarVolta'
import { justificarVolta } from '@/rondas/fazer/justificarVolta'
import { quandoComecar } from '@/rondas/fazer/quandoComecar'
import { guardasDaRonda } from '@/rondas/fazer/quemPodeIniciar'
import { registrarAlteracao, registrarFoto } from '@/rondas/fazer/registrosDaVolta'
import { decidirInicioAutomatico } from '@/rondas/fazer/rondaInicioAutomatico'
import { pontosDaVolta } from '@/rondas/fazer/rondaRegra'
import { rondasDoTelefone } from '@/rondas/fazer/rondasDoTelefone'
import { MOTIVOS_INCOMPLETA, pendenciasDeJustificativa, textoDaPendencia } from '@/rondas/programar/rondaProgramacao'
import type { ExecucaoRonda, PassagemRonda } from '@/rondas/tipos'
import { perdeuAHora } from '@/shell/aparelho/horaDoRelogio'
import { marcaDoAparelho } from '@/shell/aparelho/vinculo'
import type { Telefone } from './aparelho'
import type { PostoDaRua, Vigilante } from './mundo'

/*
 * O que se faz na rua, como as telas o fazem: com o que o telefone sabe naquele momento, e por aquilo que elas chamam. Cada gesto responde
 * a frase do que o impediu, ou "".
 */

const RUBRICA = 'data:image/png;base64,iVBORw0KGgo='
const PRECISAO_M = 8

/** Uma fotografia que nenhuma outra repete. */
const foto = (): string => {
  const bytes = Buffer.concat([Buffer.from([0xff, 0xd8, 0xff, 0xe0]), Buffer.from(crypto.randomUUID())])
  return `data:image/jpeg;base64,${bytes.toString('base64')}`
}

/** O que a tela mostra: sem sinal e sem cópia, nada. */
const ler = ((colecao: 'pontos', ...restricoes: Parameters<typeof lerUmaVez>[1][]) =>
  lerUmaVez(colecao, ...restricoes).catch((erro: { code?: string }) => {
    if (erro.code === 'unavailable') return []
    throw erro
  })) as typeof lerUmaVez

// O ponto

async function telaDoPonto({ uid }: Telefone, id: string) {
  const [escalas, postos, turnos, batidasDoAparelho, batidas] = await Promise.all([
    ler('escalas'),
    ler('postos'),
    ler('turnos', ordenarPor('data', 'desc'), limitar(100)),
    ler('pontos', ...ultimasDoAparelho(idDoCelular(uid), 100)),
    ler('pontos', onde('funcionarioId', '==', id), ordenarPor('data', 'desc'), limitar(12)),
  ])
  return { batidas, celular: { uid, escalas, postos, turnos, batidasDoAparelho } }
}

export async function baterPonto(telefone: Telefone, { id, nome }: Vigilante, tipo: TipoDeBatida): Promise<string> {
  const { batidas, celular } = await telaDoPonto(telefone, id)
  const turno = turnoNoAparelho(celular, { id, batidas })
  const { registrada, aviso } = await baterPeloCelular(tipo, { celular, pessoa: { id, nome, confidence: 0.9 }, turno })
  return registrada ? '' : aviso
}

// As rondas

/** Só anda com o servidor por perto. */
function desdeOntem(): string {
  const guardado = localStorage.getItem('desde')
  const desde = temServidor() || !guardado ? somarDias(hoje(), -1) : guardado
  localStorage.setItem('desde', desde)
  return desde
}

async function minhasRondas(postoId: string) {
  const minhas = onde('visivelA', 'array-contains', postoId)
  const desde = desdeOntem()
  const doPosto = onde('postoId', '==', postoId)
  const [rondas, recentes, abertas, [equipe = null], turnos, justificativas, [posto]] = await Promise.all([
    ler('rondas', minhas),
    ler('rondas_execucoes', minhas, onde('data', '>=', desde)),
    ler('rondas_execucoes', minhas, onde('status', '==', 'em_andamento')),
    ler('rondas_equipe', doPosto),
    ler('turnos', doPosto, onde('data', '>=', desde)),
    ler('rondas_justificativas', minhas, onde('data', '>=', desde)),
    ler('postos', onde(idDoDocumento(), '==', postoId)),
  ])
  const regime = posto?.regimeEscala ?? null
  const execucoes = [...new Map([...abertas, ...recentes].map(uma => [uma.id, uma])).values()]
  return { execucoes, equipe, turnos, regime, justificativas, ...rondasDoTelefone(rondas, execucoes) }
}

/** A volta que está aberta neste telefone; a que ele já tinha começado continua. Com o que ele perguntou antes. */
export async function comecarVolta(telefone: Telefone, posto: PostoDaRua, quem: Vigilante) {
  const { ativas, execucoes, equipe, turnos, regime, justificativas } = await minhasRondas(posto.id)
  const [ronda] = ativas
  if (!ronda) return 'Nenhuma ronda neste telefone.'
  const desde = new Date(agoraEmMs() - 5 * 60_000).toISOString()
  const aberta = execucoes.find(
    ({ rondaId, iniciadaPorUid, iniciadaEm }) =>
      rondaId === ronda.id && iniciadaPorUid === telefone.uid && iniciadaEm > desde,
  )
  if (aberta) return { id: aberta.id, pontos: pontosDaVolta(aberta, ronda), perguntas: [] }
  const { pode, volta, dica } = quandoComecar(ronda, execucoes, agoraEmMs(), perdeuAHora())
  if (!pode) return dica
  const porExplicar = pendenciasDeJustificativa(ativas, execucoes, justificativas)
  for (const uma of porExplicar)
    await gravarComPendencia(justificarVolta(uma, ronda, telefone.ator, { motivo: MOTIVOS_INCOMPLETA[0] }))
  const { escalados, outros } = guardasDaRonda({
    ...{ ronda, equipe, turnos, regime, eu: null, agoraMs: agoraEmMs() },
  })
  const guarda = [...escalados, ...outros].find(({ funcionarioId }) => funcionarioId === quem.id)
  if (!guarda) return 'Não está entre os que podem começar a ronda.'
  const identificacao = { autenticacao: 'rubrica', rubricaDataUrl: RUBRICA } as const
  const { id } = await comecarRonda({ ronda, guarda, identificacao, uid: telefone.uid, ...(volta && { volta }) })
  return { id, pontos: ronda.checkpoints, perguntas: porExplicar.map(textoDaPendencia) }
}

/** A página aberta no telefone do posto começa sozinha a que está à espera; sem sinal, não sabe se outro já a começou. */
export async function deixarComecar(telefone: Telefone, posto: PostoDaRua): Promise<void> {
  if (!telefone.comSinal) return
  const { ativas, execucoes, equipe, turnos } = await minhasRondas(posto.id)
  for (const ronda of ativas) {
    const decisao = decidirInicioAutomatico(ronda, execucoes, agoraEmMs(), equipe, turnos)
    if (decisao.iniciar) await comecarSozinha(ronda, decisao, telefone.uid)
  }
}

/** Nula no telefone do posto que ainda não soube dela. */
async function voltaNoTelefone(telefone: Telefone, posto: PostoDaRua, id: string) {
  const { porId, execucoes } = await minhasRondas(posto.id)
  const aoVivo = execucoes.find(uma => uma.id === id)
  const ronda = aoVivo && porId.get(aoVivo.rondaId)
  if (!ronda) return null
  const locais = telefone.lembrar(id, () => new Map<string, PassagemRonda>())
  const pontos = pontosDaVolta(aoVivo, ronda)
  const comoEsta = (): ExecucaoRonda => ({
    ...aoVivo,
    passagens: passagensEmOrdem([...aoVivo.passagens, ...locais.values()]),
  })
  return {
    ...{ ronda, pontos, comoEsta },
    guardar(passagem: PassagemRonda) {
      locais.set(passagem.checkpointId, passagem)
      const completa = aoVivo.status === 'em_andamento' && execucaoCompleta(comoEsta(), pontos)
      return completa && ({ status: 'concluida', finalizadaEm: agoraEmISO() } as const)
    },
  }
}

export const mostraAVolta = async (telefone: Telefone, posto: PostoDaRua, id: string): Promise<boolean> =>
  !!(await voltaNoTelefone(telefone, posto, id))

/** Passa por um ponto com o telefone no bolso, e tira a foto que ele pede. */
export async function passarNoPonto(telefone: Telefone, posto: PostoDaRua, id: string, pontoId: string) {
  const daqui = await voltaNoTelefone(telefone, posto, id)
  if (!daqui) return 'A ronda sumiu do telefone.'
  const { ronda, pontos, comoEsta, guardar } = daqui
  const feitos = new Set(comoEsta().passagens.map(({ checkpointId }) => checkpointId))
  if (comoEsta().status !== 'em_andamento') return feitos.has(pontoId) ? '' : 'A ronda já estava encerrada.'
  const aqui = { ...telefone.onde, precisaoM: PRECISAO_M }
  const passou = passagensPelaPosicao(pontos, feitos, aqui, agoraEmISO()).find(p => p.checkpointId === pontoId)
  if (!passou && !feitos.has(pontoId)) return 'O telefone não confirmou o ponto.'
  const rotulo = `Ponto ${pontoId} — ${ronda.nome}`
  if (passou) {
    const fecho = guardar(passou)
    const ultimaPosicao = { ...telefone.onde, em: passou.em }
    const gravacao = mudarVolta(id, { ...comPassagem(passou), ultimaPosicao, ...fecho })
    const { rejeitado, porque = 'O servidor recusou o ponto.' } = await gravarComPendencia(gravacao, undefined, rotulo)
    if (rejeitado) return porque
  }
  const semFoto = pontosSemFoto(pontos, comoEsta().passagens).find(ponto => ponto.id === pontoId)
  const antes = comoEsta().passagens.find(({ checkpointId }) => checkpointId === pontoId)
  if (!semFoto || !antes) return ''
  const naVolta = { execucao: comoEsta(), ronda, ator: telefone.ator, posicao: aqui }
  const { fotoId } = await registrarFoto(naVolta, semFoto, foto())
  const agora = { ...antes, fotoId }
  await gravarComPendencia(trocarPassagem(id, antes, agora, { ...guardar(agora) }), undefined, rotulo)
  return ''
}

export async function contarAlteracao(telefone: Telefone, posto: PostoDaRua, id: string, descricao: string) {
  const daqui = await voltaNoTelefone(telefone, posto, id)
  if (!daqui) return 'A ronda sumiu do telefone.'
  const naVolta = { execucao: daqui.comoEsta(), ronda: daqui.ronda, ator: telefone.ator, posicao: null }
  await registrarAlteracao(naVolta, daqui.pontos, { categoria: 'Iluminação apagada', descricao, fotos: [foto()] })
  return ''
}

// Os checklists

/** O que se mandou antes de a bateria acabar não se manda outra vez. */
export async function preencherChecklist(telefone: Telefone, posto: PostoDaRua) {
  const { ator, onde: geo, uid } = telefone
  const [guardado] = await ler('checklists', onde('postoId', '==', posto.id))
  if (!guardado) return 'Nenhum checklist neste telefone.'
  const deHoje = await ler('checklists_execucoes', onde('data', '==', hoje()))
  const feito = deHoje.find(({ checklistId }) => checklistId === guardado.id)
  if (feito) return { id: feito.id }
  const modelo = lerModelo(guardado)
  const chave = chaveDoRascunho({ orgId: ator.orgId, modeloId: modelo.id, uid, postoId: posto.id })
  const aberto = abrirRascunho(chave)
  const execId = aberto?.execId ?? novoDocumento('checklists_execucoes').id
  const jaMandada = aberto?.mandado ? await execucaoJaMandada(execId).catch(() => null) : null
  if (!jaMandada) {
    const caminho = caminhoDaFotoDoItem(ator.orgId, execId, 'luz', 1)
    await guardarFotosNaFila([{ caminho, dataUrl: foto() }])
    const respostas = { luz: { marca: 'conforme' as const, fotos: [caminho] } }
    const [em, nota] = [agoraEmISO(), notaDoPreenchimento(modelo, respostas)]
    guardarRascunho(chave, { execId, inicioEm: em, respostas, mandado: true })
    const { pct, conformes, naoConformes, na, reprovado } = nota
    const execucao: NovaExecucao = {
      ...{ versao: 2, checklistId: modelo.id, checklistNome: modelo.nome, funcionarioUid: uid },
      ...{ funcionarioNome: ator.nome, data: hoje(), em, inicioEm: em, observacoes: '', geo },
      ...{ respostas: respostasDoChecklist(modelo, respostas), status: statusDaExecucao(nota), meta: modelo.meta },
      ...{ postoId: posto.id, postoNome: posto.nome, clienteId: guardado.clienteId ?? null, clienteNome: null },
      nota: { pct, conformes, naoConformes, na, reprovado },
      ...{ assinatura: null, qrLido: null, qrMotivo: null },
    }
    await gravarExecucao(execId, execucao, null)
  }
  esquecerRascunho(chave)
  return { id: execId }
}

// A rota de quem visita os postos

async function minhaRota({ ator }: Telefone) {
  const ficha = onde('supervisorId', '==', ator.perfil?.funcionarioId ?? '')
  const [rotas, feitas, postos] = await Promise.all([
    ler('rotas_visitas', ficha),
    ler('visitas_execucoes', ficha),
    ler('postos'),
  ])
  const lidas = rotas.map(rota => lerRotaDeVisita(rota))
  return comOsPostosDeHoje(rotasDoDia(lidas, feitas, hoje()), postos)
}

/** Quem entra num telefone abre-o com sinal: é daí que ele tem o que mostrar sem ele. */
export async function estrear(telefone: Telefone): Promise<void> {
  const { postoId, funcionarioId } = telefone.ator.perfil ?? {}
  if (postoId) await minhasRondas(postoId)
  if (!funcionarioId) return
  await telaDoPonto(telefone, funcionarioId)
  for (const { id } of await ler('postos')) await ler('checklists', onde('postoId', '==', id))
  await minhaRota(telefone)
}

/** A rota aberta neste telefone, com o que ele mudou e a leitura ainda pode não mostrar. */
export class RotaNoTelefone {
  private constructor(
    readonly telefone: Telefone,
    readonly id: string,
  ) {}

  /** Nula no telefone que ainda não soube dela. */
  static async continuar(telefone: Telefone, id: string): Promise<RotaNoTelefone | null> {
    const daqui = (await minhaRota(telefone)).find(({ execucao }) => execucao?.id === id)?.execucao
    if (!daqui) return null
    if (daqui.aparelho !== marcaDoAparelho()) seguirComEste(id)
    return new RotaNoTelefone(telefone, id)
  }

  private get locais() {
    return this.telefone.lembrar(this.id, () => new Map<string, VisitaAoPosto>())
  }

  static async comecar(telefone: Telefone): Promise<RotaNoTelefone | string> {
    const doDia = await minhaRota(telefone)
    const comecada = doDia.find(({ execucao }) => execucao?.data === hoje())?.execucao
    if (comecada) return new RotaNoTelefone(telefone, comecada.id)
    const aFazer = doDia.find(({ execucao }) => !execucao)
    if (!aFazer) return 'Nenhuma rota para começar.'
    const aPe = { modoDeslocamento: 'pe', carro: null, retiradaId: null, veiculoProprio: false, painel: null } as const
    return new RotaNoTelefone(telefone, await comecarRota(telefone.ator.orgId, aFazer.rota, aPe))
  }

  private async aberta() {
    const daqui = (await minhaRota(this.telefone)).find(({ execucao }) => execucao?.id === this.id)
    if (!daqui?.execucao) return null
    const { rota, execucao: aoVivo } = daqui
    const execucao = comAsParadasNovas(aoVivo, rota)
    const comoEsta = (): ExecucaoVisita => ({
      ...execucao,
      visitas: execucao.visitas.map(visita => this.locais.get(visita.postoId) ?? visita),
    })
    const juntar = (mudadas: readonly VisitaAoPosto[]) => {
      const guardadas = new Set(aoVivo.visitas.map(({ postoId }) => postoId))
      const visitasLidas = comoEsta().visitas.filter(({ postoId }) => guardadas.has(postoId))
      for (const visita of mudadas) this.locais.set(visita.postoId, visita)
      const { visitas, clientesIds } = comoEsta()
      const largar = () => {
        for (const visita of mudadas) if (this.locais.get(visita.postoId) === visita) this.locais.delete(visita.postoId)
      }
      return { campos: { visitas, clientesIds, visitasLidas }, largar }
    }
    return { rota, comoEsta, juntar }
  }

  /** O posto seguinte, sem aqueles a que a pessoa se lembra de ter ido: este telefone pode não o saber. */
  async proximo(jaFoi: ReadonlySet<string>): Promise<ParadaDaRota | null> {
    const aberta = await this.aberta()
    const paradas = aberta?.rota.paradas.filter(({ postoId }) => !jaFoi.has(postoId)) ?? []
    return proximaParada(paradas, aberta?.comoEsta().visitas ?? []).naOrdem
  }

  private async registrar(postoId: string, passo: (parada: ParadaDaRota) => Pick<Passo, 'fotos' | 'mudar' | 'rotulo'>) {
    const aberta = await this.aberta()
    const parada = aberta?.rota.paradas.find(uma => uma.postoId === postoId)
    const visita = aberta?.comoEsta().visitas.find(uma => uma.postoId === postoId)
    if (!aberta || !parada || !visita) return 'O posto saiu da rota.'
    if (aberta.comoEsta().status !== 'em_andamento') return 'A rota não está em andamento.'
    const { fotos = [], mudar, rotulo } = passo(parada)
    const novas = fotos.map((dataUrl, i) => ({
      caminho: caminhoDaFotoDaVisita(
        { orgId: this.telefone.ator.orgId, execId: this.id, postoId, passo: rotulo.replace(/\W/g, '') },
        i + 1,
      ),
      dataUrl,
    }))
    await guardarFotosNaFila(novas)
    const { campos, largar } = aberta.juntar([
      mudar(
        visita,
        novas.map(({ caminho }) => caminho),
      ),
    ])
    const fecha = fechaSozinha(aberta.comoEsta(), false)
    const gravacao = mudarExecucao(this.id, {
      ...campos,
      ...(fecha && { status: 'concluida', finalizadaEm: agoraEmISO() }),
    })
    gravacao.then(largar, largar)
    const { rejeitado, porque } = await gravarComPendencia(gravacao, 2_500, `${rotulo} — ${parada.postoNome}`)
    return rejeitado ? (porque ?? `O servidor recusou gravar ${rotulo}.`) : ''
  }

  chegar(postoId: string): Promise<string> {
    const aqui = { ...this.telefone.onde, precisaoM: PRECISAO_M }
    return this.registrar(postoId, parada => ({
      rotulo: 'o início da visita',
      mudar: visita => iniciarOuRetomarVisita(visita, agoraEmISO(), provaDeLugar(parada, aqui)) ?? visita,
    }))
  }

  fotografar = (postoId: string) => this.registrar(postoId, parada => fotosDaObrigacao(parada, 0, [foto()]))

  responder = (postoId: string) => this.registrar(postoId, parada => houveOcorrencia(parada, 'nao'))

  resumir = (postoId: string) => this.registrar(postoId, parada => resumoEscrito(parada, 'Tudo em ordem no posto.'))

  assinar = (postoId: string) =>
    this.registrar(postoId, parada => assinaturaColhida(parada, { nome: 'Rita Lopes', cargo: '', desenho: foto() }))

  /** Uma posição lida com a tela aberta. */
  async seguir(): Promise<string> {
    const aberta = await this.aberta()
    if (!aberta) return 'A rota sumiu do telefone.'
    const [execucao, agora] = [aberta.comoEsta(), agoraEmMs()]
    if (execucao.status !== 'em_andamento') return ''
    const posicao = { ...this.telefone.onde, precisaoM: PRECISAO_M }
    const { visitas, ponto } = seguirPosicao(this.telefone.lembrar('posicao', memoriaNova), {
      execucao,
      rota: aberta.rota,
      posicao,
      agora,
    })
    const mudadas = visitas?.filter((visita, i) => visita !== execucao.visitas[i])
    const { campos, largar } = mudadas ? aberta.juntar(mudadas) : { campos: {}, largar: () => {} }
    const fecha = fechaSozinha(aberta.comoEsta(), false)
    const gravacao = gravarPosicao(execucao, ponto, {
      ...campos,
      ultimaPosicao: { ...posicao, em: new Date(agora).toISOString() },
      ...(fecha && { status: 'concluida', finalizadaEm: agoraEmISO() }),
    })
    gravacao.then(largar, largar)
    await gravarComPendencia(gravacao)
    return ''
  }
}
