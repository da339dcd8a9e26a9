import type { Banco, Busca } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { caminhosDosCampos, camposProtegidos } from '@/contador/trava/mapeamentos'
import { marcaDoAmbiente } from '@/contador/trava/servidor/registrosDaCentral'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { noCliente } from '@/plataforma/servidor/equipeNoCliente'
import type { Ator } from '@/sessao/permissoes/ator'
import {
  APLICACOES_DA_IMPLANTACAO,
  type AplicacaoDaImplantacao,
  RESPOSTAS_DA_IMPLANTACAO,
  type RespostaDaPergunta,
} from '../../colecoes'
import { destinosDasPerguntas } from '../../destinos'
import type { Alvo, Situacao } from '../alvos'
import { CADASTROS, type RegistroGuardado } from '../cadastros'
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
  /** O registro de cada item respondido que já entrou. */
  registros: Map<string, string>
  /** O item de que cada registro já é: dois itens com o mesmo CNPJ não disputam um cadastro. */
  donos: Map<string, string>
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
  obra.donos.set(`${destino.colecao}/${registroId}`, item)
}

export async function abrirObra({ banco, ator }: Contexto, orgId: string): Promise<Obra> {
  const doCliente: Busca = { filtros: [['orgId', '==', orgId]] }
  const [respostas, aplicacoes, central] = await Promise.all([
    banco.buscar<RespostaDaPergunta>(RESPOSTAS_DA_IMPLANTACAO, doCliente),
    banco.buscar<AplicacaoDaImplantacao>(APLICACOES_DA_IMPLANTACAO, doCliente),
    marcaDoAmbiente(banco, orgId),
  ])
  const porPergunta = new Map(respostas.map(resposta => [resposta.perguntaId, resposta]))
  const dosItens = aplicacoes.filter(
    ({ perguntaId, registroId, itens }) =>
      registroId &&
      destinosDasPerguntas[perguntaId]?.registro === 'doItem' &&
      !itens.some(({ situacao }) => situacao === 'documento-repetido' || situacao === 'apagado'),
  )
  const registros = new Map(dosItens.map(({ item, registroId }) => [item, registroId]))
  const lidos = new Map<string, Promise<RegistroGuardado[]>>()
  const quem = noCliente(ator, orgId)
  return {
    orgId,
    ator: quem,
    banco: pelasRegras(banco.emNomeDe(ator), quem, COLECOES),
    respostas: porPergunta,
    nomes: nomesDosItens(({ id }) => porPergunta.get(id)?.valor),
    registros,
    donos: new Map(dosItens.map(({ item, colecao, registroId }) => [`${colecao}/${registroId}`, item])),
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

export const cadastroDe = ({ destino }: Alvo) => CADASTROS[destino.colecao]!
