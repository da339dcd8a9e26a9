/*
 * Settles one decision on one item of an applied answer: `usar` puts the answer into the client's
 * system, `manter` leaves the system as it is and `desfazer` puts the earlier value back.
 * `decidir` checks the item, opens the obra and finds the alvo the item came from. It then rereads
 * the item inside a transaction, where `mudar` picks the step to run. Each step returns a partial
 * item that is merged over the stored one. Two outcomes are saved first and reported as refusals
 * only after the transaction, so the screen and the stored item agree on the next attempt.
 */
import { iguais } from '@nuvem/comum/consulta'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import type { Empresa } from '@/cadastro/tipos'
import { convidarContador } from '@/contador/convidar/servidor/convidarContador'
import {
  APLICACOES_DA_IMPLANTACAO,
  type AplicacaoDaImplantacao,
  type DecisaoDoItem,
  type ItemAplicado,
} from '../../colecoes'
import { perguntaPorId } from '../../questionario'
import { type Alvo, alvosDaResposta, compararComORegistro, jaEstaDito, lugarDoItem } from '../alvos'
import { type Campos, comCampos, lerNoCaminho } from '../comparar'
import { decisoesDoItem } from '../decisoes'
import { CADASTRO_INTEIRO } from '../etapas'
import { valorParaMostrar } from '../valorParaMostrar'
import { type CadastroNoCliente, criarRegistro, gravarRegistro, pedirAoContador } from './aplicar'
import { abrirObra, caminhoNoCliente, type Obra } from './obra'

/**
 * `campo` is either one field of the record or `CADASTRO_INTEIRO`, which stands for the whole
 * registration and takes a different path in `mudar`.
 */
export interface PedidoDeDecisao {
  orgId: string
  aplicacaoId: string
  campo: string
  decisao: DecisaoDoItem
  motivo: string
}

const SUMIU = 'Este cadastro já não existe no sistema do cliente.'

/**
 * Emptying `registroId` and `itens` cuts the tie with the deleted record. The `aplicarRespostas`
 * that follows a true result from `decidir` then finds these answers waiting.
 */
const POR_ENTRAR = { registroId: '', itens: [], situacao: 'espera', motivo: 'Espera o cadastro criado de novo.' }

/**
 * Holds just what a step changes: keys left out keep the value the stored item already had.
 */
type Mudado = Partial<ItemAplicado>

/** O que se pediu já não se podia fazer. */
const SEM_DECISAO: ReadonlySet<ItemAplicado['situacao'] | undefined> = new Set(['aguardando', 'do-contador'])

/** O valor no sistema pode ter mudado desde que a ficha o mostrou: aí, quem decidiu tem de o ver primeiro. */
function usarNoCampo(t: Transacao, obra: Obra, alvo: Alvo, item: ItemAplicado, cadastro: CadastroNoCliente): Mudado {
  const { colecao, id, registro } = cadastro
  // The comparison is made again on the record read in this transaction, because the item holds
  // only what was true when it was last saved.
  const comparado = compararComORegistro(alvo, obra, registro).find(({ campo }) => campo === item.campo)
  if (!comparado) throw recusa('Este cadastro mudou no sistema, e a resposta já não cabe nele. Faça a mudança por lá.')
  const { lugar, novo, noSistema, comEle = {} } = comparado
  if (jaEstaDito(comparado)) return { situacao: 'igual', noSistema }
  // Suppose the item was shown with 10 and the system now holds 12. The item goes back to
  // `aguardando` with 12 stored, nothing is written to the record, and a second `usar` finds 12 on
  // both sides and goes ahead. A missing stored value counts as null.
  if (!iguais(noSistema, item.noSistema ?? null)) return { situacao: 'aguardando', noSistema }
  // A trava do contador pode ter sido ligada depois da comparação.
  if (obra.doContador(colecao, id).has(item.campo)) {
    pedirAoContador(t, obra, alvo, { ...registro, id }, comparado)
    return { situacao: 'do-contador' }
  }
  // `comEle` holds the fields that must change along with this one. It is spread last, so it wins
  // if both set the same key.
  gravarRegistro(t, obra, cadastro, { ...lugar.por(registro, novo), ...comEle })
  // The old values come from `registro` as it was read before the write. `desfazerNoCampo` depends
  // on them to restore both the field and its companions.
  return {
    situacao: 'aplicada',
    novo,
    antesDaImplantacao: lugar.ler(registro) ?? null,
    juntoAntes: Object.fromEntries(Object.keys(comEle).map(campo => [campo, lerNoCaminho(registro, campo)])),
  }
}

function desfazerNoCampo(
  t: Transacao,
  obra: Obra,
  alvo: Alvo,
  item: ItemAplicado,
  cadastro: CadastroNoCliente,
): Mudado {
  const { registro } = cadastro
  const lugar = lugarDoItem(alvo, obra, item)
  // Undo goes ahead only while the system still holds what was applied. With 10 before and 30
  // applied, a current 30 goes back to 10, but a current 35 is refused.
  if (!iguais(lugar.ler(registro) ?? null, item.novo ?? null))
    throw recusa('Este campo foi corrigido no sistema depois: desfazer apagaria a correção.')
  const volta = { ...lugar.por(registro, item.antesDaImplantacao ?? null), ...item.juntoAntes }
  gravarRegistro(t, obra, cadastro, volta)
  // `registro` was read before the write, so the restored fields are laid over it in memory to
  // learn what the system now shows. That value is what a later `usar` will be checked against.
  const agora = compararComORegistro(alvo, obra, comCampos(registro, volta)).find(({ campo }) => campo === item.campo)
  return { situacao: 'recusada', noSistema: agora?.noSistema ?? null }
}

async function recriar(t: Transacao, obra: Obra, alvo: Alvo, apagado: string) {
  // Creation comes first: if the document number already has an owner, the refusal stops
  // everything before other answers are reset.
  const criado = await criarRegistro(t, obra, alvo)
  if ('dono' in criado) throw recusa('O CNPJ ou CPF desta resposta já é de outro cadastro do sistema.')
  // O que outras perguntas puseram no registro apagado tem de entrar no novo.
  const doApagado = await t.buscar<AplicacaoDaImplantacao>(APLICACOES_DA_IMPLANTACAO, {
    filtros: [
      ['orgId', '==', obra.orgId],
      ['registroId', '==', apagado],
    ],
  })
  // Answers to this same question are left alone; those of other questions go back to waiting.
  for (const { id, perguntaId } of doApagado)
    if (perguntaId !== alvo.pergunta.id) t.atualizar(`${APLICACOES_DA_IMPLANTACAO}/${id}`, POR_ENTRAR)
  return { situacao: 'aplicada' as const, registroId: criado.id }
}

/** O convite sai em nome de quem decidiu, para todas as empresas ativas. */
async function convidar(contexto: Contexto, obra: Obra, { valores }: Alvo): Promise<void> {
  const empresas = await contexto.banco.buscar<Empresa>(`orgs/${obra.orgId}/empresas`)
  // A company without the `ativo` field counts as active; only an explicit false leaves it out.
  const ativas = empresas.filter(({ ativo }) => ativo !== false).map(({ id }) => id)
  const convite = { email: String(valores.email), perfil: 'responsavel', empresas: ativas }
  await convidarContador(convite, { ...contexto, ator: obra.ator })
}

/** Verdadeiro quando criou de novo um cadastro: as respostas que o completam ainda têm de entrar nele. */
export async function decidir(contexto: Contexto, pedido: PedidoDeDecisao): Promise<boolean> {
  const { orgId, aplicacaoId, campo, decisao, motivo } = pedido
  const caminho = `${APLICACOES_DA_IMPLANTACAO}/${aplicacaoId}`
  // Runs twice: first on the plain database, to refuse early and learn the question, then inside
  // the transaction, where the item may have changed. An item of another client gets the same
  // refusal as one that doesn't exist.
  const lerItem = async (leitor: Pick<Transacao, 'ler'>) => {
    const aplicacao = await leitor.ler<AplicacaoDaImplantacao>(caminho)
    const item = aplicacao?.itens.find(um => um.campo === campo)
    if (aplicacao?.orgId !== orgId || !item) throw recusa('Este item já não existe. Recarregue a página.')
    recusarSe(!decisoesDoItem(item).includes(decisao) && 'Outra pessoa já decidiu este item.')
    return { aplicacao, item }
  }
  const { aplicacao } = await lerItem(contexto.banco)
  const obra = await abrirObra(contexto, orgId)
  const pergunta = perguntaPorId(aplicacao.perguntaId)
  // The alvo is rebuilt from the current answer, so a decision is refused if the answer no longer
  // produces this item.
  const alvo = pergunta
    ? alvosDaResposta(pergunta, obra.respostas.get(pergunta.id)?.valor).find(um => um.item === aplicacao.item)
    : undefined
  if (!alvo) throw recusa('Esta resposta já não existe.')
  const ehConvite = alvo.destino.registro === 'convite'
  // The invitation goes before the transaction: if it fails, the item stays undecided and can be
  // tried again.
  if (ehConvite && decisao === 'usar') await convidar(contexto, obra, alvo)

  async function mudar(t: Transacao, item: ItemAplicado, id: string): Promise<Mudado & { registroId?: string }> {
    if (decisao === 'manter') return { situacao: 'recusada' }
    if (ehConvite) return { situacao: 'aplicada' }
    // Must come before the record is read: the record was deleted, so the read below would end in
    // the `SUMIU` refusal.
    if (campo === CADASTRO_INTEIRO) return recriar(t, obra, alvo!, id)
    const { colecao } = alvo!.destino
    const registro = await t.ler<Campos>(caminhoNoCliente(obra, colecao, id))
    if (!registro) throw recusa(SUMIU)
    return (decisao === 'usar' ? usarNoCampo : desfazerNoCampo)(t, obra, alvo!, item, { colecao, id, registro })
  }

  const ficou = await obra.banco.transacao(async t => {
    const { aplicacao: atual, item } = await lerItem(t)
    // `registroId` belongs to the aplicacao and not to the item, so it is taken out here. Only
    // `recriar` supplies a new one.
    const { registroId = atual.registroId, ...mudado } = await mudar(t, item, atual.registroId)
    const decidido: Mudado = { decisao, decididoPor: obra.ator.nome, decididoEm: obra.em, motivo }
    // Who decided, when and why are recorded only if the decision took effect. `aguardando` and
    // `do-contador` leave those fields as they were.
    const novo: ItemAplicado = { ...item, ...mudado, ...(!SEM_DECISAO.has(mudado.situacao) && decidido) }
    t.atualizar(caminho, { registroId, itens: atual.itens.map(um => (um.campo === campo ? novo : um)) })
    return novo
  })
  // Thrown after the transaction so that the new value stays saved; throwing inside would discard
  // it and the same refusal would repeat.
  if (ficou.situacao === 'aguardando')
    throw recusa(
      `O valor no sistema mudou para "${valorParaMostrar(ficou.noSistema, campo)}" enquanto você olhava. Decida de novo.`,
    )
  recusarSe(
    ficou.situacao === 'do-contador' &&
      'Este campo passou a ser do contador: a resposta seguiu como sugestão para ele.',
  )
  return decisao === 'usar' && campo === CADASTRO_INTEIRO && !ehConvite
}
