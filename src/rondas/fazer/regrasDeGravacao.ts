import type { OutroRegistro, RegraDaColecao } from '@nuvem/comum/acesso'
import { ehCriacao, mudou, soMudou } from '@nuvem/comum/mudanca'
import type { DadosCrus } from '@nuvem/comum/valores'
import { lista, mapa, textos } from '@/frota/regras/valores'
import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import { CAMPO, NA_RUA } from '@/sessao/permissoes/conjuntos'
import { chaveDaJustificativa } from '../programar/rondaProgramacao'
import { ehMotivoAutomatico } from './encerrarExecucao'
import { COMECO_DO_JPEG, MAX_TAMANHO_DA_FOTO, validarAlteracao } from './rondaAlteracao'

type Escreve = RegraDaColecao<Ator>['escreve']

/** Quem cria fica no registro como é, diga o telefone o que disser. */
const assinaPor =
  (campo: string) =>
  ({ uid }: Ator, pedidos: DadosCrus): DadosCrus =>
    pedidos[campo] === undefined ? {} : { [campo]: uid }

export const assinaExecucao = assinaPor('iniciadaPorUid')
export const assinaOQueSeRegistrou = assinaPor('porUid')

/** Outro cliente, ou outro posto, acharia o registro como seu. */
const mesmoLugar = (registro: DadosCrus, dono: DadosCrus | null): boolean =>
  !!dono && (['clienteId', 'postoId'] as const).every(lugar => (registro[lugar] ?? null) === (dono[lugar] ?? null))

/** O que muda enquanto se anda; tudo o mais fica como se começou. */
const DA_VOLTA = [
  ...['passagens', 'trilha', 'ultimaPosicao', 'status', 'finalizadaEm', 'justificativa', 'justificativasBase'],
  ...['eventosAparelho', 'recebeuGuardadasEm', 'atualizadoEm'],
]

const pontosFeitos = ({ passagens }: DadosCrus): string[] =>
  textos(lista(passagens).map(passagem => mapa(passagem).checkpointId))

const comeca = (depois: DadosCrus, outro: OutroRegistro): boolean => {
  const ronda = outro('rondas', depois.rondaId)
  const doDesignado =
    ronda?.inicioManual !== 'designado' || !ronda.funcionarioId || ronda.funcionarioId === depois.funcionarioId
  return (
    depois.status === 'em_andamento' && mesmoLugar(depois, ronda) && (depois.inicioAutomatico === true || doDesignado)
  )
}

/**
 * O telefone do posto, ou o de quem a faz. Depois de encerrada ainda entra o que ele guardou sem sinal: recusá-lo
 * perderia a volta.
 */
export const escreveExecucao: Escreve = (quem, mudanca, outro) => {
  const { antes, depois } = mudanca
  if (!depois || !temPapel(quem, ...NA_RUA)) return false
  if (!antes) return comeca(depois, outro)
  if (!soMudou(mudanca, DA_VOLTA)) return false
  const ficaram = new Set(pontosFeitos(depois))
  if (!pontosFeitos(antes).every(ponto => ficaram.has(ponto))) return false
  if (antes.status === 'em_andamento') return true
  const motivoFica = !mudou(mudanca, 'justificativa') || !antes.justificativa || ehMotivoAutomatico(antes.justificativa)
  return depois.status !== 'em_andamento' && motivoFica
}

const daExecucao = (registro: DadosCrus, outro: OutroRegistro): boolean => {
  const execucao = outro('rondas_execucoes', registro.execucaoId)
  return execucao?.rondaId === registro.rondaId && mesmoLugar(registro, execucao)
}

export const escreveFoto: Escreve = (quem, mudanca, outro) => {
  const { depois } = mudanca
  if (!depois || !ehCriacao(mudanca) || !temPapel(quem, ...NA_RUA)) return false
  const { foto } = depois
  return (
    typeof foto === 'string' &&
    foto.startsWith(COMECO_DO_JPEG) &&
    foto.length < MAX_TAMANHO_DA_FOTO &&
    daExecucao(depois, outro)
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
    daExecucao(depois, outro)
  )
}

/** O vigilante diz o motivo uma vez, ou completa a emergência; o que a coordenação escreveu só ela muda. */
export const escreveJustificativa: Escreve = (quem, { id, antes, depois }, outro) => {
  if (!depois || !temPapel(quem, ...NA_RUA)) return false
  const { rondaId, data, hora } = depois
  return (
    id === chaveDaJustificativa(String(rondaId), String(data), String(hora)) &&
    mesmoLugar(depois, outro('rondas', rondaId)) &&
    (!antes || antes.pendente === true || temPapel(quem, ...CAMPO))
  )
}
