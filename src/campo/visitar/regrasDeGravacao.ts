import type { OutroRegistro, RegraDaColecao } from '@nuvem/comum/acesso'
import { iguais } from '@nuvem/comum/consulta'
import { ehCriacao, mudou, naoApaga, naoMudou } from '@nuvem/comum/mudanca'
import type { DadosCrus } from '@nuvem/comum/valores'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { lista, mapa, textos } from '@/frota/regras/valores'
import { type Ator, atorPodeMudar, temPapel } from '@/sessao/permissoes/ator'
import { CAMPO, NA_RUA } from '@/sessao/permissoes/conjuntos'
import { fichaDe } from './direitos'
import type { StatusDaExecucaoVisita } from './tipos'

type Escreve = RegraDaColecao<Ator>['escreve']

const osDe = (itens: unknown, campo: string): string[] => textos(lista(itens).map(item => mapa(item)[campo]))

/** É pelos postos e clientes das paradas que se sabe quem alcança a rota. */
export const assinaRota = (_: Ator, { paradas }: DadosCrus): DadosCrus =>
  paradas === undefined ? {} : { postosIds: osDe(paradas, 'postoId'), clientesIds: osDe(paradas, 'clienteId') }

export const escreveRota: Escreve = (quem, mudanca, _outro, procurar = () => []) => {
  if (!temPapel(quem, ...CAMPO) || !atorPodeMudar(quem, mudanca)) return false
  if (naoApaga(mudanca)) return true
  // A que começou ontem à noite também está a ser feita. A esquecida há uma semana não prende a rota para sempre.
  const ontem = somarDias(hoje(), -1)
  return !procurar('visitas_execucoes', [
    ['rotaId', '==', mudanca.id],
    ['status', '==', 'em_andamento'],
  ]).some(({ data }) => typeof data === 'string' && data >= ontem)
}

export const assinaExecucao = (_: Ator, { visitas }: DadosCrus): DadosCrus =>
  visitas === undefined ? {} : { postosIds: osDe(visitas, 'postoId') }

/** Os clientes são os dos postos: outro cliente acharia a visita como sua. */
function clientesConferem(
  { postosIds, clientesIds }: DadosCrus,
  rota: DadosCrus | null,
  outro: OutroRegistro,
): boolean {
  const daRota = textos(rota?.clientesIds)
  const ditos = textos(clientesIds)
  return ditos.every(
    cliente =>
      daRota.includes(cliente) || textos(postosIds).some(posto => outro('postos', posto)?.clienteId === cliente),
  )
}

const DO_TELEFONE: readonly StatusDaExecucaoVisita[] = ['em_andamento', 'aguardando_aprovacao', 'concluida']
const DO_COMECO = ['rotaId', 'supervisorId', 'data', 'iniciadaEm']
const DO_PEDIDO = ['encerramento', 'encerramentosAnteriores']

/** Um pedido novo, por decidir, de quem o grava; o que ele substitui vai para a história, e ela não muda. */
function pedeEncerramento(quem: Ator, { antes, depois }: { antes: DadosCrus; depois: DadosCrus }): boolean {
  const { decisao, porUid, decididoEm } = mapa(depois.encerramento)
  const deAntes = [...lista(antes.encerramentosAnteriores), ...(antes.encerramento ? [antes.encerramento] : [])]
  return (
    decisao === 'pendente' &&
    porUid === quem.uid &&
    !decididoEm &&
    iguais(depois.encerramentosAnteriores ?? [], deAntes)
  )
}

/** Só o supervisor da rota, enquanto ela está em andamento. O resto é da base, pelo servidor. */
export const escreveExecucao: Escreve = (quem, mudanca, outro) => {
  const { antes, depois } = mudanca
  const ficha = fichaDe(quem)
  if (!depois || !ficha || !temPapel(quem, ...NA_RUA) || depois.supervisorId !== ficha) return false
  const rota = outro('rotas_visitas', depois.rotaId)
  const lugares = !mudou(mudanca, 'clientesIds') || clientesConferem(depois, rota, outro)
  if (!lugares || !DO_TELEFONE.some(status => status === depois.status)) return false
  if (!antes) return ehCriacao(mudanca) && rota?.supervisorId === ficha && naoMudou(mudanca, DO_PEDIDO)
  if (antes.status !== 'em_andamento' || !naoMudou(mudanca, DO_COMECO)) return false
  return depois.status === 'aguardando_aprovacao'
    ? pedeEncerramento(quem, { antes, depois })
    : naoMudou(mudanca, DO_PEDIDO)
}
