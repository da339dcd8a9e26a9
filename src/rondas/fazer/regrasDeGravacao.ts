import type { HistoricoDeColecao, OutroRegistro, Procura, RegraDaColecao } from '@nuvem/comum/acesso'
import { iguais } from '@nuvem/comum/consulta'
import { ehCriacao, mudou, soMudou } from '@nuvem/comum/mudanca'
import type { DadosCrus } from '@nuvem/comum/valores'
import { comoLista, comoMapa } from '@nuvem/comum/valores'
import { ehDiaIso, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, hoje, paraMs } from '@/data/calendario/fuso'
import { comoOTelefoneOConhece } from '@/data/offline/antesDeMudar'
import { naData, tudoOQueValeu } from '@/data/passado/passado'
import { textos } from '@/frota/regras/valores'
import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import { CAMPO, NA_RUA } from '@/sessao/permissoes/conjuntos'
import { instanteDaHora } from '../baseamento/janelas'
import { chaveDaJustificativa } from '../programar/rondaProgramacao'
import type { EquipeDaRonda } from '../tipos'
import { ehMotivoAutomatico } from './encerrarExecucao'
import { deServico } from './foraDeServico'
import { comQuemAindaAFaz } from './quemAindaAFaz'
import { COMECO_DO_JPEG, MAX_TAMANHO_DA_FOTO, validarAlteracao } from './rondaAlteracao'

type Escreve = RegraDaColecao<Ator>['escreve']

/** Quem cria fica no registro como é, diga o telefone o que disser. */
const assinaPor =
  (campo: string) =>
  ({ uid }: Ator, pedidos: DadosCrus): DadosCrus =>
    pedidos[campo] === undefined ? {} : { [campo]: uid }

export const assinaExecucao = assinaPor('iniciadaPorUid')
/** O cliente lê o nome de quem explicou: o vigilante não assina pela coordenação. */
export const assinaOQueSeRegistrou = (quem: Ator, pedidos: DadosCrus): DadosCrus => ({
  ...assinaPor('porUid')(quem, pedidos),
  ...(pedidos.porNome !== undefined && !temPapel(quem, ...CAMPO) && { porNome: quem.nome }),
})

/** A ronda, ou a volta, é do posto deste telefone, ou nomeia quem entrou nele. */
const daqui = (quem: Ator, { visivelA }: DadosCrus): boolean =>
  temPapel(quem, ...CAMPO) ||
  textos(comoLista(visivelA)).includes(quem.perfil?.postoId || quem.perfil?.funcionarioId || '-')

/** Outro cliente, ou outro posto, acharia o registro como seu. */
const mesmoLugar = (registro: DadosCrus, dono: DadosCrus | null): boolean =>
  !!dono && (['clienteId', 'postoId'] as const).every(lugar => (registro[lugar] ?? null) === (dono[lugar] ?? null))

/**
 * O telefone sem sinal guarda o lugar que a ronda tinha, e ela pode ter passado a outro cliente entretanto. A véspera também
 * serve: quem a muda de manhã muda-a desse dia, e a madrugada já era dele.
 */
const comoNaRonda = (registro: DadosCrus, ronda: DadosCrus): boolean => {
  const data = String(registro.data)
  const dias = ehDiaIso(data) ? [data, somarDias(data, -1)] : []
  const comoFoi = [ronda, ...dias.map(dia => naData(ronda, dia))]
  if (comoFoi.some(como => mesmoLugar(registro, como))) return true
  if (data > hoje()) return false
  // No mesmo posto, o servidor põe o cliente do dia: basta que o dito já tenha sido o da ronda, há quantos dias for.
  const clientes = tudoOQueValeu(ronda, 'clienteId')
  return clientes.some(clienteId => comoFoi.every(({ postoId }) => mesmoLugar(registro, { clienteId, postoId })))
}

/** O que diz quem a pode começar, e onde. */
const comoSeFaz = (ronda: DadosCrus) => {
  const { visivelA, clienteId = null, postoId = null, inicioManual = 'todos', funcionarioId = null } = ronda
  const inicioAutomatico = { ativo: comoMapa(ronda.inicioAutomatico).ativo === true }
  return { visivelA, clienteId, postoId, inicioManual, funcionarioId, inicioAutomatico }
}

/** Como a ronda era antes de mudar: um telefone sem sinal ainda a faz assim, e o cliente de então só conhece os pontos dele. */
export const contarRondaDeAntes: HistoricoDeColecao['contar'] = ({ id, antes, depois }, _autor, agora) => {
  if (!antes?.visivelA || (depois && iguais(comoSeFaz(antes), comoSeFaz(depois)))) return null
  const { nome = '', checkpoints = [] } = antes
  const deAntes = { rondaId: id, nome, checkpoints, ...comoSeFaz(antes), ate: diaNoFuso(agora) }
  return depois ? { ...deAntes, passouEm: agora } : deAntes
}

/** A ronda deste registro, como é e como ainda a conhece um telefone sem sinal, se este a faz, ou fazia. */
function rondasDaqui(quem: Ator, registro: DadosCrus, outro: OutroRegistro, procurar: Procura = () => []): DadosCrus[] {
  const { rondaId, data } = registro
  const deAntes = comoOTelefoneOConhece(procurar, 'rondas_anteriores', ['rondaId', rondaId], data)
  return [outro('rondas', rondaId) ?? [], deAntes]
    .flat()
    .filter(ronda => daqui(quem, ronda) && comoNaRonda(registro, ronda))
}

/** O que muda enquanto se anda; tudo o mais fica como se começou. */
const DA_VOLTA = [
  'passagens',
  'trilha',
  'ultimaPosicao',
  'status',
  'finalizadaEm',
  'justificativa',
  'justificativasBase',
  'eventosAparelho',
  'paraConferir',
  'recebeuGuardadasEm',
  'atualizadoEm',
]

/** Que pontos se confirmaram, e a que horas: uma foto que chega depois não muda nem um nem outro. */
const pontosFeitos = ({ passagens }: DadosCrus): string[] =>
  comoLista(passagens)
    .map(comoMapa)
    .map(({ checkpointId, em }) => `${checkpointId} ${em}`)

const comeca = (quem: Ator, depois: DadosCrus, outro: OutroRegistro, procurar?: Procura): boolean => {
  if (depois.status !== 'em_andamento' || depois.iniciadaPorUid !== quem.uid) return false
  return rondasDaqui(quem, depois, outro, procurar).some(ronda => {
    // No telefone de uma pessoa não se começa por quem não faz a ronda.
    const fazem = temPapel(quem, ...CAMPO) || quem.perfil?.postoId ? null : textos(comoLista(ronda.visivelA))
    if (fazem && !fazem.includes(String(depois.funcionarioId))) return false
    if (depois.inicioAutomatico === true) return comoMapa(ronda.inicioAutomatico).ativo === true
    const equipe = outro('rondas_equipe', ronda.postoId) as EquipeDaRonda | null
    const { funcionarioId: designado } = comQuemAindaAFaz(ronda, deServico(equipe, paraMs(depois.iniciadaEm) ?? 0))
    return ronda.inicioManual !== 'designado' || !designado || designado === depois.funcionarioId
  })
}

/**
 * O telefone do posto, ou o de quem a faz. Depois de encerrada ainda entra o que ele guardou sem sinal: recusá-lo
 * perderia a volta.
 */
export const escreveExecucao: Escreve = (quem, mudanca, outro, procurar) => {
  const { antes, depois } = mudanca
  if (!depois || !temPapel(quem, ...NA_RUA)) return false
  if (!antes) return comeca(quem, depois, outro, procurar)
  if (!soMudou(mudanca, DA_VOLTA)) return false
  const ficaram = new Set(pontosFeitos(depois))
  if (!pontosFeitos(antes).every(ponto => ficaram.has(ponto))) return false
  if (antes.status === 'em_andamento') return true
  const motivoFica = !mudou(mudanca, 'justificativa') || !antes.justificativa || ehMotivoAutomatico(antes.justificativa)
  return depois.status !== 'em_andamento' && motivoFica
}

const daExecucao = (quem: Ator, registro: DadosCrus, outro: OutroRegistro): boolean => {
  const execucao = outro('rondas_execucoes', registro.execucaoId)
  return (
    !!execucao &&
    execucao.rondaId === registro.rondaId &&
    registro.porUid === quem.uid &&
    daqui(quem, execucao) &&
    mesmoLugar(registro, execucao)
  )
}

export const escreveFoto: Escreve = (quem, mudanca, outro) => {
  const { depois } = mudanca
  if (!depois || !ehCriacao(mudanca) || !temPapel(quem, ...NA_RUA)) return false
  const { foto } = depois
  return (
    typeof foto === 'string' &&
    foto.startsWith(COMECO_DO_JPEG) &&
    foto.length < MAX_TAMANHO_DA_FOTO &&
    daExecucao(quem, depois, outro)
  )
}

export const escreveAlteracao: Escreve = (quem, mudanca, outro) => {
  const { depois } = mudanca
  if (!depois || !ehCriacao(mudanca) || !temPapel(quem, ...NA_RUA)) return false
  const { categoria, descricao, fotos } = depois
  return (
    typeof categoria === 'string' &&
    typeof descricao === 'string' &&
    Array.isArray(fotos) &&
    fotos.every(foto => typeof foto === 'string') &&
    !validarAlteracao({ categoria, descricao, fotos }) &&
    daExecucao(quem, depois, outro)
  )
}

/** Cada volta tem um motivo só: o das que ainda faltavam quando a ronda passou a outro, é ele que o diz. */
const voltaEraDele = ({ passouEm }: DadosCrus, { data, hora }: DadosCrus): boolean =>
  typeof passouEm !== 'number' || instanteDaHora(String(data), String(hora)) <= passouEm

/** O vigilante diz o motivo uma vez, ou completa a emergência; o que a coordenação escreveu só ela muda. */
export const escreveJustificativa: Escreve = (quem, { id, antes, depois }, outro, procurar) => {
  if (!depois || !temPapel(quem, ...NA_RUA)) return false
  const { rondaId, data, hora } = depois
  return (
    id === chaveDaJustificativa(String(rondaId), String(data), String(hora)) &&
    rondasDaqui(quem, depois, outro, procurar).some(ronda => voltaEraDele(ronda, depois)) &&
    (!antes || antes.pendente === true || temPapel(quem, ...CAMPO))
  )
}
