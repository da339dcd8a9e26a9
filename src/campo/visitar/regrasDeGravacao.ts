import type {
  HistoricoDeColecao,
  MudancaDeDocumento,
  OutroRegistro,
  Procura,
  RegraDaColecao,
} from '@nuvem/comum/acesso'
import { iguais } from '@nuvem/comum/consulta'
import { recusarSe } from '@nuvem/comum/erros'
import { ehCriacao, mudou, naoApaga, naoMudou, soMudou } from '@nuvem/comum/mudanca'
import type { DadosCrus } from '@nuvem/comum/valores'
import { comoLista, comoMapa } from '@nuvem/comum/valores'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso, hoje } from '@/data/calendario/fuso'
import { comoOTelefoneOConhece } from '@/data/offline/antesDeMudar'
import { tudoOQueValeu } from '@/data/passado/passado'
import { textos } from '@/frota/regras/valores'
import { type Ator, atorPodeMudar, temPapel } from '@/sessao/permissoes/ator'
import { CAMPO, NA_RUA } from '@/sessao/permissoes/conjuntos'
import { alcancaOsPostosQueGanha } from '@/sessao/permissoes/limites'
import { fichaDe } from './direitos'
import { juntarVisitas, semOndeEstava } from './juntarVisitas'
import { lerVisita } from './leitura'
import { jaSeEncerrou, oQueFaltava, trazTrabalho } from './oQueFaltava'
import type { StatusDaExecucaoVisita } from './tipos'

type Escreve = RegraDaColecao<Ator>['escreve']

const osDe = (itens: unknown, campo: string): string[] => textos(comoLista(itens).map(item => comoMapa(item)[campo]))

/** É pelos postos e clientes das paradas que se sabe quem alcança a rota. */
export const locaisDasParadas = (paradas: unknown) => ({
  postosIds: osDe(paradas, 'postoId'),
  clientesIds: osDe(paradas, 'clienteId'),
})

export const assinaRota = (_: Ator, { paradas }: DadosCrus): DadosCrus =>
  paradas === undefined ? {} : locaisDasParadas(paradas)

export const escreveRota: Escreve = (quem, mudanca, outro, procurar = () => []) => {
  if (!temPapel(quem, ...CAMPO) || !atorPodeMudar(quem, mudanca)) return false
  if (!alcancaOsPostosQueGanha(quem, mudanca, outro)) return false
  if (naoApaga(mudanca)) return true
  // A que começou ontem à noite também está a ser feita. A esquecida há uma semana não prende a rota para sempre.
  const ontem = somarDias(hoje(), -1)
  const emCurso = procurar('visitas_execucoes', [
    ['rotaId', '==', mudanca.id],
    ['status', '==', 'em_andamento'],
  ]).some(({ data }) => typeof data === 'string' && data >= ontem)
  recusarSe(emCurso && 'A rota não foi excluída: ela está sendo feita agora. Tente depois que terminar.')
  return true
}

/** De quem a rota deixou de ser, ou com que clientes: um telefone sem sinal ainda a faz como ela era. */
export const contarRotaDeAntes: HistoricoDeColecao['contar'] = ({ id, antes, depois }, _autor, agora) => {
  const mesma = iguais(antes?.supervisorId, depois?.supervisorId) && iguais(antes?.clientesIds, depois?.clientesIds)
  if (!antes?.supervisorId || mesma) return null
  const { supervisorId, clientesIds } = antes
  return { rotaId: id, supervisorId, clientesIds: clientesIds ?? [], ate: diaNoFuso(agora), passouEm: agora }
}

export const assinaExecucao = (_: Ator, { visitas }: DadosCrus): DadosCrus =>
  visitas === undefined ? {} : { postosIds: osDe(visitas, 'postoId') }

const pedidoDoServidor = ({ encerramento }: DadosCrus): boolean => comoMapa(encerramento).origem === 'servidor'

/**
 * A rota que este telefone acabou sem saber que já se tinha pedido o encerramento: entra o que fez, e a base decide. O que o
 * supervisor escreveu diz mais do que o pedido feito pelo servidor, e toma o lugar dele.
 */
function comOPedidoQueEspera(guardado: DadosCrus, { encerramento: novo }: DadosCrus): DadosCrus {
  const { status, finalizadaEm, encerramento = null, encerramentosAnteriores = [] } = guardado
  if (status !== 'aguardando_aprovacao') return {}
  if (!novo) return { status, finalizadaEm }
  return pedidoDoServidor(guardado)
    ? { encerramentosAnteriores: [...comoLista(encerramentosAnteriores), encerramento] }
    : { status, finalizadaEm, encerramento, encerramentosAnteriores }
}

export const juntaExecucao: RegraDaColecao<Ator>['junta'] = (guardado, { visitasLidas, ...chegaram }) => {
  if (guardado && jaSeEncerrou(guardado)) {
    const chegou = { visitasLidas, ...chegaram }
    const campos = oQueFaltava(guardado, chegou)
    // Vai como veio para ser recusado: quem o fez fica a saber que não entrou.
    if (!Object.keys(campos).length) return trazTrabalho(chegou) ? chegaram : {}
    return campos.visitas ? { ...campos, postosIds: osDe(campos.visitas, 'postoId') } : campos
  }
  if (!guardado) return chegaram
  const pedidos = semOndeEstava(guardado, chegaram)
  if (!visitasLidas) return pedidos
  const ler = (visitas: unknown) => comoLista(visitas).map(lerVisita)
  const visitas = juntarVisitas(ler(visitasLidas), ler(pedidos.visitas), ler(guardado.visitas))
  const clientesIds = textos([...comoLista(guardado.clientesIds), ...comoLista(pedidos.clientesIds)])
  const juntos = { visitas, clientesIds, postosIds: osDe(visitas, 'postoId') }
  return { ...pedidos, ...juntos, ...comOPedidoQueEspera(guardado, pedidos) }
}

/** A rota como é, ou era há pouco, deste supervisor. */
const rotasDele = ({ rotaId, data }: DadosCrus, ficha: string, outro: OutroRegistro, procurar: Procura): DadosCrus[] =>
  [
    outro('rotas_visitas', rotaId) ?? {},
    ...comoOTelefoneOConhece(procurar, 'rotas_visitas_anteriores', ['rotaId', rotaId], data),
  ].filter(({ supervisorId }) => supervisorId === ficha)

/** Os clientes são os que os postos têm, ou tiveram: outro acharia a visita como sua. O do dia, põe-no depois o servidor. */
function clientesConferem(
  { postosIds, clientesIds }: DadosCrus,
  rotas: readonly DadosCrus[],
  outro: OutroRegistro,
): boolean {
  const daRota = rotas.flatMap(rota => textos(rota.clientesIds))
  const ditos = textos(clientesIds)
  return ditos.every(
    cliente =>
      daRota.includes(cliente) ||
      textos(postosIds).some(posto => tudoOQueValeu(outro('postos', posto) ?? {}, 'clienteId').includes(cliente)),
  )
}

const DO_TELEFONE: readonly StatusDaExecucaoVisita[] = ['em_andamento', 'aguardando_aprovacao', 'concluida']
const DO_COMECO = ['rotaId', 'supervisorId', 'data', 'iniciadaEm', 'paradas', 'permanenciaMinMin']
const DO_PEDIDO = ['encerramento', 'encerramentosAnteriores']

/** Um pedido novo, por decidir, de quem o grava; o que ele substitui vai para a história, e ela não muda. */
function pedeEncerramento(quem: Ator, { antes, depois }: { antes: DadosCrus; depois: DadosCrus }): boolean {
  const { decisao, porUid, decididoEm } = comoMapa(depois.encerramento)
  const deAntes = [...comoLista(antes.encerramentosAnteriores), ...(antes.encerramento ? [antes.encerramento] : [])]
  return (
    decisao === 'pendente' &&
    porUid === quem.uid &&
    !decididoEm &&
    iguais(depois.encerramentosAnteriores ?? [], deAntes)
  )
}

/** O que já estava fica como estava. */
function soAcrescenta(mudanca: MudancaDeDocumento): boolean {
  const { antes, depois } = mudanca
  const campos = oQueFaltava(antes!, depois!)
  const podem = [...Object.keys(campos), ...(campos.visitas ? ['postosIds'] : [])]
  return soMudou(mudanca, podem) && iguais({ ...depois, ...campos }, depois!)
}

/**
 * Só o supervisor da rota. Depois de ela se encerrar, entra o que um telefone sem sinal fez antes; o resto é da base, pelo
 * servidor.
 */
export const escreveExecucao: Escreve = (quem, mudanca, outro, procurar = () => []) => {
  const { antes, depois } = mudanca
  const ficha = fichaDe(quem)
  if (!depois || !ficha || !temPapel(quem, ...NA_RUA) || depois.supervisorId !== ficha) return false
  // Uma rota grava-se a cada posição: o resto só se procura quando conta.
  const rotas = !antes || mudou(mudanca, 'clientesIds') ? rotasDele(depois, ficha, outro, procurar) : null
  if (rotas && !clientesConferem(depois, rotas, outro)) return false
  if (!(antes && jaSeEncerrou(antes)) && !DO_TELEFONE.some(status => status === depois.status)) return false
  if (!antes) return ehCriacao(mudanca) && !!rotas?.length && naoMudou(mudanca, DO_PEDIDO)
  if (!naoMudou(mudanca, DO_COMECO)) return false
  if (jaSeEncerrou(antes)) return soAcrescenta(mudanca)
  // O que um telefone sem sinal fez ainda chega a quem decide o encerramento que o outro pediu.
  const espera = antes.status === 'aguardando_aprovacao'
  if (espera && naoMudou(mudanca, ['status', 'finalizadaEm', ...DO_PEDIDO])) return true
  if (antes.status !== 'em_andamento' && !(espera && pedidoDoServidor(antes) && depois.status === antes.status))
    return false
  return depois.status === 'aguardando_aprovacao'
    ? pedeEncerramento(quem, { antes, depois })
    : naoMudou(mudanca, DO_PEDIDO)
}
