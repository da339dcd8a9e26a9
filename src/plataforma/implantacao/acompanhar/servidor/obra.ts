import type { Banco, Busca } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { caminhosDosCampos, camposProtegidos } from '@/data/contador/mapeamentos'
import { marcaDoAmbiente } from '@/data/contador/servidor/publicados'
import { noCliente } from '@/plataforma/servidor/equipeNoCliente'
import type { Ator } from '@/sessao/permissoes/ator'
import {
  APLICACOES_DA_IMPLANTACAO,
  type AplicacaoDaImplantacao,
  type ItemAplicado,
  RESPOSTAS_DA_IMPLANTACAO,
  type RespostaDaPergunta,
} from '../../colecoes'
import { destinosDasPerguntas } from '../../destinos'
import type { Alvo, Situacao } from '../alvos'
import type { RegistroGuardado } from '../cadastros'
import { CADASTRO_INTEIRO } from '../etapas'
import { nomesDosItens } from '../nomesDosItens'
import { pelasRegras } from './pelasRegras'

const COLECOES = new Set(Object.values(destinosDasPerguntas).map(({ colecao }) => colecao))

/** Tudo o que é preciso para levar as respostas de um cliente ao sistema dele. */
export interface Obra extends Situacao {
  orgId: string
  /** Passa pelas regras das salas. */
  banco: Banco
  ator: Ator
  respostas: ReadonlyMap<string, RespostaDaPergunta>
  nomes: ReadonlyMap<string, string>
  /** O registro de cada item respondido que já entrou; dois itens com o mesmo CNPJ têm o mesmo. */
  registros: Map<string, string>
  /** O item de que cada registro já é: os outros com o mesmo CNPJ não lhe mudam os campos. */
  donos: Map<string, string>
  /** As que têm um item "documento-repetido". */
  repetidas: readonly AplicacaoDaImplantacao[]
  guardados: (colecao: string) => Promise<RegistroGuardado[]>
  /** Os campos que só o contador muda, com a trava ligada. */
  doContador: (colecao: string, id: string) => ReadonlySet<string>
  em: string
}

export const caminhoNoCliente = ({ orgId }: Pick<Obra, 'orgId'>, colecao: string, id: string): string =>
  `orgs/${orgId}/${colecao}/${id}`

export const caminhoDaAplicacao = ({ orgId }: Pick<Obra, 'orgId'>, { pergunta, item }: Alvo): string =>
  `${APLICACOES_DA_IMPLANTACAO}/${orgId}_${pergunta.id}_${item}`

export const lembrarRegistro = (obra: Obra, { destino, item }: Alvo, registroId: string): void => {
  if (destino.registro !== 'doItem') return
  obra.registros.set(item, registroId)
  const registro = `${destino.colecao}/${registroId}`
  if (!obra.donos.has(registro)) obra.donos.set(registro, item)
}

export const ehRepetido = ({ situacao }: ItemAplicado): boolean => situacao === 'documento-repetido'

const situacaoDoCadastro = ({ itens }: Pick<AplicacaoDaImplantacao, 'itens'>) =>
  itens.find(({ campo }) => campo === CADASTRO_INTEIRO)?.situacao

/** Apagado no sistema, tenha-se ou não decidido que fique assim. */
export function cadastroApagado(aplicacao: Pick<AplicacaoDaImplantacao, 'itens'>): boolean {
  const situacao = situacaoDoCadastro(aplicacao)
  return situacao === 'apagado' || situacao === 'recusada'
}

/** O cadastro inteiro é o de outro item respondido. */
export const cadastroRepetido = (aplicacao: Pick<AplicacaoDaImplantacao, 'itens'>): boolean =>
  situacaoDoCadastro(aplicacao) === 'documento-repetido'

export async function abrirObra({ banco, ator }: Contexto, orgId: string): Promise<Obra> {
  const doCliente: Busca = { filtros: [['orgId', '==', orgId]] }
  const [respostas, aplicacoes, central] = await Promise.all([
    banco.buscar<RespostaDaPergunta>(RESPOSTAS_DA_IMPLANTACAO, doCliente),
    banco.buscar<AplicacaoDaImplantacao>(APLICACOES_DA_IMPLANTACAO, doCliente),
    marcaDoAmbiente(banco, orgId),
  ])
  const porPergunta = new Map(respostas.map(resposta => [resposta.perguntaId, resposta]))
  const dosItens = aplicacoes.filter(
    aplicacao =>
      aplicacao.registroId &&
      destinosDasPerguntas[aplicacao.perguntaId]?.registro === 'doItem' &&
      !cadastroApagado(aplicacao),
  )
  const registros = new Map(dosItens.map(({ item, registroId }) => [item, registroId]))
  const nomes = nomesDosItens(({ id }) => porPergunta.get(id)?.valor)
  const lidos = new Map<string, Promise<RegistroGuardado[]>>()
  const quem = noCliente(ator, orgId)
  return {
    orgId,
    ator: quem,
    banco: pelasRegras(banco.emNomeDe(ator), quem, COLECOES),
    respostas: porPergunta,
    nomes,
    registros,
    donos: new Map(
      dosItens
        .filter(aplicacao => nomes.has(aplicacao.item) && !cadastroRepetido(aplicacao))
        .map(({ item, colecao, registroId }) => [`${colecao}/${registroId}`, item]),
    ),
    repetidas: aplicacoes.filter(({ itens }) => itens.some(ehRepetido)),
    registroDe: item => registros.get(item),
    mesAtual: hoje().slice(0, 7),
    em: agoraEmISO(),
    guardados(colecao) {
      const lida = lidos.get(colecao) ?? banco.buscar<RegistroGuardado>(`orgs/${orgId}/${colecao}`)
      lidos.set(colecao, lida)
      return lida
    },
    doContador: (colecao, id) =>
      new Set(central.trava ? caminhosDosCampos(camposProtegidos(colecao, colecao === 'config' ? id : null)) : []),
  }
}
