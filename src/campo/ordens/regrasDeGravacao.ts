import type { MudancaDeDocumento, OutroRegistro, Procura, RegraDaColecao } from '@nuvem/comum/acesso'
import { iguais } from '@nuvem/comum/consulta'
import { recusarSe } from '@nuvem/comum/erros'
import { mudou, naoApaga, naoMudou, soCresce, umaVezSo } from '@nuvem/comum/mudanca'
import type { DadosCrus } from '@nuvem/comum/valores'
import { comoLista, comoMapa } from '@nuvem/comum/valores'
import { numero } from '@/frota/regras/valores'
import { type Ator, atorPodeMudar } from '@/sessao/permissoes/ator'
import { alcancaOsPostosQueGanha } from '@/sessao/permissoes/limites'
import { abreOrdens, cuidaDasOrdens, mudaOrdens } from './direitos'
import { lerOrdem } from './leituraDaOrdem'
import {
  anoDaOrdem,
  estaAtivaAOrdem,
  NUMEROS_DAS_ORDENS,
  numeroDaOrdem,
  type OrdemServico,
  problemasDaPassagem,
  proximaRecorrencia,
} from './ordemDeServico'

type Escreve = RegraDaColecao<Ator>['escreve']

const comoOrdem = (dados: DadosCrus) => dados as unknown as OrdemServico

/** Cada fato novo leva a conta de quem o grava: a história é o que se mostra ao cliente quando ele reclama. */
const assinaOsFatos = (quem: Ator, antes: unknown, depois: unknown): boolean =>
  comoLista(depois)
    .filter(fato => !comoLista(antes).some(dele => iguais(dele, fato)))
    .every(fato => comoMapa(fato).porUid === quem.uid)

/** O número é o que o contador do ano acabou de dar, e nenhuma outra ordem o tem. */
function temONumeroDaVez(ordem: DadosCrus, outro: OutroRegistro, procurar: Procura): boolean {
  const ano = anoDaOrdem(ordem)
  const n = numero(outro(NUMEROS_DAS_ORDENS, ano)?.n)
  return (
    n !== null &&
    ordem.numero === numeroDaOrdem(ano, n) &&
    procurar('ordens_servico', [['numero', '==', ordem.numero]]).length === 1
  )
}

/** A que se repete nasce de uma que se concluiu: basta poder concluí-la. */
const nasceDeOutra = (id: string, ordem: DadosCrus, procurar: Procura): boolean =>
  ordem.origem === 'recorrente' && procurar('ordens_servico', [['proximaOsId', '==', id]]).length === 1

function nasceComoDeve(quem: Ator, id: string, ordem: DadosCrus, outro: OutroRegistro, procurar: Procura): boolean {
  const recorrente = nasceDeOutra(id, ordem, procurar)
  return (
    (recorrente ? mudaOrdens(quem) : abreOrdens(quem)) &&
    ordem.situacao === (recorrente ? 'agendada' : 'aberta') &&
    comoLista(ordem.historico).length === 1 &&
    assinaOsFatos(quem, [], ordem.historico) &&
    temONumeroDaVez(ordem, outro, procurar)
  )
}

/** Uma que se repete não se conclui sem a próxima: a série acabaria sem ninguém saber. */
const continuaASerie = (ordem: OrdemServico, outro: OutroRegistro): boolean =>
  ordem.situacao !== 'concluida' ||
  !!outro('ordens_servico', ordem.proximaOsId) ||
  !proximaRecorrencia(ordem, ordem.concluidaEm ?? Date.now())

function mudaComoDeve(
  quem: Ator,
  mudanca: MudancaDeDocumento & { antes: DadosCrus; depois: DadosCrus },
  outro: OutroRegistro,
): boolean {
  const antes = comoOrdem(mudanca.antes)
  const depois = comoOrdem(mudanca.depois)
  const passou = mudou(mudanca, 'situacao')
  const daOrdem =
    naoMudou(mudanca, ['numero', 'abertaEm']) &&
    umaVezSo(mudanca, ['proximaOsId']) &&
    soCresce(mudanca, 'historico') &&
    assinaOsFatos(quem, antes.historico, depois.historico) &&
    soCresce(mudanca, 'evidencias')
  if (!daOrdem) return false
  recusarSe(
    !passou && !estaAtivaAOrdem(antes) && 'Esta ordem já foi concluída ou cancelada: reabra-a antes de a mudar.',
  )
  recusarSe(passou && problemasDaPassagem({ ...antes, aceite: depois.aceite }, depois.situacao).join(' '))
  return !passou || (mudou(mudanca, 'historico') && continuaASerie(lerOrdem(depois), outro))
}

export const escreveOrdem: Escreve = (quem, mudanca, outro, procurar = () => []) => {
  const { id, antes, depois } = mudanca
  if (!depois || !alcancaOsPostosQueGanha(quem, mudanca, outro)) return false
  if (!antes) return nasceComoDeve(quem, id, depois, outro, procurar)
  return mudaOrdens(quem) && mudaComoDeve(quem, { id, antes, depois }, outro)
}

/** Anda de um em um, na gravação da ordem que leva o número. */
export const escreveNumeroDasOrdens: Escreve = (quem, { id, antes, depois }, _outro, procurar = () => []) => {
  const n = numero(depois?.n)
  return (
    cuidaDasOrdens(quem) &&
    n === (numero(antes?.n) ?? 0) + 1 &&
    procurar('ordens_servico', [['numero', '==', numeroDaOrdem(id, n)]]).length === 1
  )
}

/** Um modelo do sistema não se apaga: desativa-se, ou volta ao texto de origem. */
export const escreveModeloDeOrdem: Escreve = (quem, mudanca) =>
  cuidaDasOrdens(quem) && atorPodeMudar(quem, mudanca) && naoApaga(mudanca)
