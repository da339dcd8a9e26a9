import type {
  HistoricoDeColecao,
  MudancaDeDocumento,
  OutroRegistro,
  Procura,
  RegraDaColecao,
} from '@nuvem/comum/acesso'
import { iguais } from '@nuvem/comum/consulta'
import { ehCriacao, naoMudou, umaVezSo } from '@nuvem/comum/mudanca'
import type { DadosCrus } from '@nuvem/comum/valores'
import { comoLista, comoMapa } from '@nuvem/comum/valores'
import { semOndeEstava } from '@/campo/visitar/juntarVisitas'
import { diaNoFuso } from '@/data/calendario/fuso'
import { comoOTelefoneOConhece } from '@/data/offline/antesDeMudar'
import { textos } from '@/frota/regras/valores'
import type { Ator } from '@/sessao/permissoes/ator'
import { temAba } from '../../direitos'
import type { ExecucaoDaRota, FotoDaRota } from '../../tiposDaNoite'
import { fimDaRota, juntarPassagens, juntarTrilhas, MAXIMO_DE_PONTOS } from './andamento'

const MAIOR_EXECUCAO = 300_000
const MAIOR_FOTO = 600_000
const FOTO = /^data:image\/jpeg;base64,[A-Za-z0-9+/=]+$/

const cabe = (dados: DadosCrus, maximo: number) => JSON.stringify(dados).length <= maximo

const fazRotas = (quem: Ator): boolean => temAba(quem, 'eventos-campo-rota')

/** O nome com que o supervisor aparece à central. */
export const nomeNaRota = ({ perfil }: Ator): string => perfil?.nome || 'Supervisão'

/** É pelas casas que se sabe quem alcança uma rota. */
export const assinaExecucaoDaRota = (_: Ator, { passagens }: DadosCrus): DadosCrus =>
  passagens === undefined ? {} : { locaisIds: textos(comoLista(passagens).map(passagem => comoMapa(passagem).localId)) }

/**
 * O que um telefone sem sinal fez, por cima do que outro da mesma pessoa já gravou: as passagens vão inteiras, e sem isto
 * desfariam as dele. Só vem com `porJuntar` o que a página da rota grava.
 */
export const juntaExecucaoDaRota: RegraDaColecao<Ator>['junta'] = (guardado, { porJuntar, ...pedidos }) => {
  if (!guardado || porJuntar !== true) return pedidos
  const { passagens: tinha, trilha = [], finalizadaEm } = guardado as unknown as ExecucaoDaRota
  const { passagens: feitas, trilha: pontos } = pedidos as unknown as Partial<ExecucaoDaRota>
  const passagens = juntarPassagens(tinha, feitas ?? [])
  return {
    ...semOndeEstava(guardado, pedidos),
    passagens,
    locaisIds: passagens.map(({ localId }) => localId),
    finalizadaEm: finalizadaEm ?? fimDaRota(passagens),
    ...(pontos && { trilha: juntarTrilhas(trilha, pontos) }),
  }
}

/** O campo que já tem valor fica com ele. */
const soPreencheu = (antes: DadosCrus, depois: DadosCrus, campos: readonly string[]): boolean =>
  campos.every(campo => (antes[campo] ?? null) === null || antes[campo] === depois[campo])

/** Uma chegada, uma saída e uma tarefa feita não se desfazem nem mudam de hora; uma nota fica como foi escrita. */
function soAvancou(antes: unknown, depois: unknown): boolean {
  const passagens = comoLista(antes).map(comoMapa)
  const novas = comoLista(depois).map(comoMapa)
  return (
    novas.length === passagens.length &&
    passagens.every((passagem, i) => {
      const nova = novas[i]!
      const tarefas = comoLista(nova.tarefas).map(comoMapa)
      const achados = comoLista(nova.achados)
      return (
        nova.localId === passagem.localId &&
        soPreencheu(passagem, nova, ['chegadaEm', 'saidaEm']) &&
        comoLista(passagem.tarefas).map(comoMapa).length === tarefas.length &&
        comoLista(passagem.tarefas)
          .map(comoMapa)
          .every((tarefa, j) => soPreencheu(tarefa, tarefas[j]!, ['nome', 'feitaEm', 'fotoId'])) &&
        comoLista(passagem.achados).every((achado, j) => iguais(achado, achados[j]))
      )
    })
  )
}

const DO_COMECO: readonly (keyof ExecucaoDaRota)[] = [
  'rotaId',
  'rotaNome',
  'supervisorUid',
  'supervisorNome',
  'data',
  'iniciadaEm',
]

/** De quem a rota deixou de ser: um telefone sem sinal ainda a faz. */
export const contarRotaDeAntes: HistoricoDeColecao['contar'] = ({ id, antes, depois }, _autor, agora) => {
  const { supervisorUid } = antes ?? {}
  return supervisorUid && supervisorUid !== depois?.supervisorUid
    ? { rotaId: id, supervisorUid, ate: diaNoFuso(agora), passouEm: agora }
    : null
}

function eraDele({ uid }: Ator, { rotaId, data }: DadosCrus, outro: OutroRegistro, procurar: Procura): boolean {
  if (outro('eventos_rotas', rotaId)?.supervisorUid === uid) return true
  const deAntes = comoOTelefoneOConhece(procurar, 'eventos_rotas_anteriores', ['rotaId', rotaId], data)
  return deAntes.some(({ supervisorUid }) => supervisorUid === uid)
}

/** Só quem a percorre grava a sua rota, e só para a frente. */
export function escreveExecucaoDaRota(
  quem: Ator,
  mudanca: MudancaDeDocumento,
  outro: OutroRegistro,
  procurar: Procura = () => [],
): boolean {
  const { antes, depois } = mudanca
  if (!depois || !fazRotas(quem) || depois.supervisorUid !== quem.uid) return false
  if (!cabe(depois, MAIOR_EXECUCAO) || comoLista(depois.trilha).length > MAXIMO_DE_PONTOS) return false
  if (antes)
    return (
      naoMudou(mudanca, DO_COMECO) &&
      umaVezSo(mudanca, ['finalizadaEm']) &&
      soAvancou(antes.passagens, depois.passagens)
    )
  return depois.supervisorNome === nomeNaRota(quem) && !depois.finalizadaEm && eraDele(quem, depois, outro, procurar)
}

/** Uma prova: ninguém a troca nem apaga. */
export function escreveFotoDaRota(quem: Ator, mudanca: MudancaDeDocumento, outro: OutroRegistro): boolean {
  if (!ehCriacao(mudanca) || !fazRotas(quem)) return false
  const { execucaoId, localId, dataUrl, porNome } = mudanca.depois as unknown as FotoDaRota
  const execucao = outro('eventos_rotas_execucoes', execucaoId)
  return (
    execucao?.supervisorUid === quem.uid &&
    textos(execucao.locaisIds).includes(localId) &&
    porNome === nomeNaRota(quem) &&
    FOTO.test(dataUrl) &&
    cabe(mudanca.depois!, MAIOR_FOTO)
  )
}
