/*
 * Creates or cancels the substitution of an approver, in one transaction with the reads that the
 * checks rest on. Creating validates the request against the stored substitutions, requires both
 * people to be in the team read, and checks the author's reach before writing. Cancelling checks
 * permission, then validity, then reach, and only marks the document. Both paths leave an entry in
 * the trail with the state before and after.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { cuidaDeMaisDoQue } from '@/sessao/permissoes/alcance'
import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import {
  aindaVale,
  type NovaSubstituicao,
  type SubstituicaoDeAprovador,
  validarSubstituicao,
} from '../substituir/substituicao'
import { podeVirADecidir } from './decidirPelaAlcada'
import { lerEquipe, lerSubstituicoes } from './equipe'

const COLECAO = 'aprovacoes_substituicoes'

/** Quem só administra uma parte da empresa passaria a outro as decisões sobre o dinheiro das outras. */
function conferirAlcance(ator: Ator, ausente: Ator | undefined): void {
  // Acting on one's own absence passes, and so does an undefined `ausente`, which happens on
  // cancelling when the absent person is no longer among the team read.
  if (ausente && ausente.uid !== ator.uid && cuidaDeMaisDoQue(ator, ausente))
    throw new ErroDaNuvem(
      'permission-denied',
      `${ausente.nome} cuida de mais empresas, clientes ou postos do que você: peça-lhe que marque a própria ausência, ou a quem cuida de tudo.`,
    )
}

async function criar(t: Transacao, ator: Ator, nova: NovaSubstituicao) {
  const existentes = await lerSubstituicoes(t, ator.orgId, hoje())
  // The form applies the same rules, but with the list its user can read; here they run again on
  // what the transaction reads. The text returned becomes the refusal.
  const erro = validarSubstituicao(nova, {
    autorUid: ator.uid,
    ehAdmin: temPapel(ator, 'Admin'),
    hoje: hoje(),
    existentes,
  })
  if (erro) throw recusa(erro)
  const { pessoas } = await lerEquipe(t, ator.orgId, hoje())
  const de = pessoas.get(nova.deUid)
  const para = pessoas.get(nova.paraUid)
  if (!de || !para) throw recusa('As duas pessoas têm de ser da equipe e estar com o acesso ativo.')
  conferirAlcance(ator, de)
  const id = novoId()
  // The names are copied so that the list can show them without looking people up. `participantes`
  // repeats the two uids because the screen's query for those who are not Admin matches on that
  // array.
  const dados = { ...nova, deNome: de.nome, paraNome: para.nome, participantes: [de.uid, para.uid] }
  t.criar(`orgs/${ator.orgId}/${COLECAO}/${id}`, { ...dados, criadoEm: new Date() })
  anotarNaTrilha(t, ator, { acao: 'criacao', colecao: COLECAO, docId: id, antes: null, depois: dados })
  return { id }
}

async function cancelar(t: Transacao, ator: Ator, id: string) {
  const caminho = `orgs/${ator.orgId}/${COLECAO}/${id}`
  const atual = await t.ler<SubstituicaoDeAprovador>(caminho)
  // Permission comes before existence: for an unknown id, someone who is not Admin gets this
  // denial, while an Admin goes on to the refusal below.
  if (!temPapel(ator, 'Admin') && atual?.deUid !== ator.uid)
    throw new ErroDaNuvem('permission-denied', 'Só a própria pessoa (ou um Admin) cancela a ausência dela.')
  if (!atual || !aindaVale(atual, hoje())) throw recusa('Esta substituição já terminou ou foi cancelada.')
  conferirAlcance(ator, (await lerEquipe(t, ator.orgId, hoje())).pessoas.get(atual.deUid))
  // The document stays, and this mark is what makes aindaVale false from now on, so a second
  // cancellation is refused.
  const marca = { canceladaEm: agoraEmISO() }
  t.atualizar(caminho, marca)
  anotarNaTrilha(t, ator, {
    acao: 'alteracao',
    colecao: COLECAO,
    docId: id,
    antes: { ...atual },
    depois: { ...atual, ...marca },
  })
  return { id }
}

/**
 * Trimming happens before the length check, so outer spaces don't count towards the 300. Empty
 * values and malformed dates pass here and are left to validarSubstituicao.
 */
const texto = z.string().trim().max(300)

export default funcao({
  entrada: z.discriminatedUnion('acao', [
    z.object({
      acao: z.literal('criar'),
      deUid: texto,
      paraUid: texto,
      inicio: texto,
      fim: texto,
      motivo: texto.default(''),
    }),
    z.object({ acao: z.literal('cancelar'), id: umId }),
  ]),
  quem: podeVirADecidir,
  executar: (pedido, { banco, ator }) =>
    banco.transacao(t => {
      if (pedido.acao === 'cancelar') return cancelar(t, ator, pedido.id)
      // `acao` is taken out because `nova` is spread into the stored document.
      const { acao, ...nova } = pedido
      return criar(t, ator, nova)
    }),
})
