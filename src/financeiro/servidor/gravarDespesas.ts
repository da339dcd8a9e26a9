/*
 * Applies a batch of create, change and delete operations on expenses inside the caller's
 * transaction. The closing day, the stored expenses and the import keys already in use are read up
 * front; then completarContas fills in the operations and a loop judges them one at a time. An
 * accepted operation is written through t and its id goes to ids, while a refused one goes to
 * recusas with its reason and the loop carries on. A caller that needs all or nothing must
 * therefore look at recusas itself. An author with a uid is a person, which turns on the company
 * check, the correction history and the audit trail.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Transacao } from '@nuvem/servidor/banco'
import { diaEmMesAberto } from '@/data/calendario/competenciaFechada'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import {
  type Despesa,
  type EscritaDeDespesa,
  type OperacaoEmDespesa,
  ORIGEM_DA_PONTE,
  type RespostaDasDespesas,
} from '@/data/lancamentos/despesa'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import type { Ator } from '@/sessao/permissoes/ator'
import { recusaDaEmpresaDoPosto } from '../empresaDoGasto'
import { camposAlterados, camposDaCriacao, camposDaMudanca } from '../pagar/camposAGravar'
import { mudancasDaDespesa } from '../pagar/mudancasDaDespesa'
import { recusaDaDespesa, recusaDaExcluida } from '../pagar/recusaDaDespesa'
import type { CategoriaFinanceira } from '../plano/planoDeContas'
import { completarContas } from './completarContas'
import { lerNomesDosCadastros } from './nomesDosCadastros'
import { leitorDoUsoDaProvisao, marcarOsUsosDeAntes } from './usoDaProvisao'

/** Só com o ambiente, é o servidor que age sozinho. */
type Autor = Ator | Pick<Ator, 'orgId'>

/**
 * Undefined for a change or a deletion, so an import key carried by those is not compared with the
 * imported ones.
 */
const chaveImportada = (operacao: OperacaoEmDespesa) =>
  operacao.op === 'criar' ? operacao.campos.importacao?.chave : undefined

export async function lerDespesas(t: Transacao, ambiente: string, ids: string[]): Promise<Map<string, Despesa>> {
  const lidas = await t.buscar<Despesa>(`orgs/${ambiente}/despesas`, { filtros: [[CAMPO_ID, 'in', ids]] })
  return mapaPorId(lidas)
}

/**
 * Looks up which import keys of this batch already belong to a stored expense, whatever id that
 * expense has. Operations without a key drop out through the empty array, and with no keys at all
 * the query is skipped.
 */
async function chavesJaImportadas(t: Transacao, raiz: string, operacoes: readonly OperacaoEmDespesa[]) {
  const chaves = operacoes.flatMap(operacao => chaveImportada(operacao) ?? [])
  const lidas = chaves.length
    ? await t.buscar<Despesa>(`${raiz}/despesas`, { filtros: [['importacao.chave', 'in', chaves]] })
    : []
  return new Set(lidas.map(({ importacao }) => importacao?.chave))
}

/** Duas pessoas lançam a mesma folha ao mesmo tempo: para a segunda, a linha igual também entrou. */
const jaEntrouPelaFolha = (operacao: OperacaoEmDespesa, atual: Despesa | undefined): boolean =>
  operacao.op === 'criar' && atual?.origem === ORIGEM_DA_PONTE && !camposAlterados(atual, operacao.campos).length

/**
 * Moves an operation to an open month when it asked for that with seFechadoNoSeguinte. If
 * diaEmMesAberto answers 2024-04-01 for 2024-03-28, the expense takes the April day and its note
 * gains a sentence naming the March one. The result is a copy, and an operation that needs no move
 * comes back as the same object.
 */
function noMesAberto(operacao: OperacaoEmDespesa, fechadoAte: string | undefined): OperacaoEmDespesa {
  const dia = operacao.op !== 'apagar' && operacao.seFechadoNoSeguinte && operacao.campos.dataCompetencia
  if (!dia) return operacao
  const dataCompetencia = diaEmMesAberto(dia, fechadoAte)
  if (dataCompetencia === dia) return operacao
  // The old note may be missing; filter(Boolean) below drops it, so the sentence does not start
  // with a stray space.
  const observacao = [operacao.campos.observacao, `É de ${diaBr(dia)}, de um mês que já tinha fechado.`]
  return {
    ...operacao,
    campos: { ...operacao.campos, dataCompetencia, observacao: observacao.filter(Boolean).join(' ') },
  }
}

/** A que nasceu com uma origem traz a sua empresa; a que já era da conta não se escolhe agora. */
function recusaDaEmpresa(pessoa: Ator | null, operacao: OperacaoEmDespesa, atual: Despesa | undefined): string | null {
  // The operation has to match what is stored: a change needs an existing expense and a creation
  // needs none. A mismatch passes here and is left to the checks that follow.
  if (!pessoa || operacao.op !== (atual ? 'mudar' : 'criar')) return null
  const { empresaId } = operacao.campos
  const { origem } = atual ?? operacao.campos
  // For a stored expense its own origem counts, not one sent in the request. Keeping the same
  // empresaId also skips the check, so someone can edit other fields without having a say over the
  // company.
  return origem || empresaId === atual?.empresaId ? null : recusaDaEmpresaDoPosto(pessoa, empresaId)
}

/** Toda conta a pagar passa por aqui, no commit de quem chama. A recusa de uma não segura as outras. */
export async function gravarDespesas(
  t: Transacao,
  ator: Autor,
  operacoes: readonly OperacaoEmDespesa[],
): Promise<RespostaDasDespesas> {
  const raiz = `orgs/${ator.orgId}`
  const config = await t.ler<{ fechadoAte?: string; categoriasFinanceiras?: CategoriaFinanceira[] }>(
    `${raiz}/config/dp`,
  )
  const guardadas = await lerDespesas(
    t,
    ator.orgId,
    operacoes.map(({ id }) => id),
  )
  const importadas = await chavesJaImportadas(t, raiz, operacoes)
  // An author that carries just orgId has no uid, and pessoa stays null for the rest of the call.
  const pessoa = 'uid' in ator ? ator : null
  const uid = pessoa?.uid ?? ''
  const completas = await completarContas(t, raiz, operacoes, guardadas)
  // Names serve the correction history, which is kept for people alone, so the server passes an
  // empty list.
  const nomeDe = await lerNomesDosCadastros(t, raiz, pessoa ? completas : [], guardadas, config?.categoriasFinanceiras)
  const marcaDoUso = leitorDoUsoDaProvisao(t, raiz)
  const resposta: RespostaDasDespesas = { ids: [], recusas: [] }
  const criadas: EscritaDeDespesa['campos'][] = []

  /** O histórico da conta diz o que cada pessoa mudou. */
  function mudar(operacao: EscritaDeDespesa, atual: Despesa) {
    // The stored correcoes are copied and the new entry goes at the end, because the update
    // replaces the whole array. With no noticeable change, mudancas.length is 0 and spreading 0
    // adds nothing, so the field is left alone.
    const campos = camposDaMudanca(operacao, atual, uid)
    const mudancas = pessoa ? mudancasDaDespesa(atual, campos, nomeDe) : []
    const correcao = { em: agoraEmISO(), por: pessoa?.nome ?? '', motivo: '', mudancas }
    t.atualizar(`${raiz}/despesas/${atual.id}`, {
      ...campos,
      ...(mudancas.length && { correcoes: [...(atual.correcoes ?? []), correcao] }),
      atualizadoEm: new Date(),
    })
    return campos
  }

  const criadoEm = new Date()
  for (const completa of completas) {
    const operacao = noMesAberto(completa, config?.fechadoAte)
    const { id } = operacao
    const atual = guardadas.get(id)
    const caminho = `${raiz}/despesas/${id}` as const
    const chave = chaveImportada(operacao)
    // Reported as a success without writing anything. This must come before the refusals, which
    // would otherwise judge the repeated creation.
    if (jaEntrouPelaFolha(operacao, atual)) {
      resposta.ids.push(id)
      continue
    }
    // The first reason found wins. The ?? chain moves on only from null or undefined, which is
    // also why a null pessoa skips the check on deleted expenses.
    const erro =
      chave && importadas.has(chave)
        ? 'Esta linha já foi importada.'
        : (recusaDaEmpresa(pessoa, operacao, atual) ??
          // O que o servidor anota numa excluída lê-se quando a restaurarem.
          (pessoa && recusaDaExcluida(operacao, atual)) ??
          recusaDaDespesa(operacao, atual, config?.fechadoAte))
    if (erro) {
      resposta.recusas.push({ id, erro })
      continue
    }
    resposta.ids.push(id)
    // A later row in this batch with the same key is now refused too, although the query could not
    // have seen it. Operations without a key add undefined, which the test on chave above never
    // looks up.
    importadas.add(chave)
    if (operacao.op === 'apagar') {
      t.apagar(caminho)
      if (pessoa)
        anotarNaTrilha(t, pessoa, {
          acao: 'exclusao',
          colecao: 'despesas',
          docId: id,
          antes: atual ?? null,
          depois: null,
        })
      continue
    }
    // The usage mark is spread last, so it overrides fields of the same name in the operation.
    const marcada = { ...operacao, campos: { ...operacao.campos, ...(await marcaDoUso(operacao.campos, atual)) } }
    const campos = atual ? mudar(marcada, atual) : camposDaCriacao(marcada, uid)
    if (!atual) {
      t.criar(caminho, { ...campos, ...(pessoa && { criadoPor: pessoa.nome }), criadoEm })
      // Keeps the fields as marked, before camposDaCriacao reshapes them, for the step after the
      // loop.
      criadas.push(marcada.campos)
    }
    // The fields from a change may be partial, so they are laid over the stored expense to give
    // the trail a full picture.
    if (pessoa)
      anotarNaTrilha(t, pessoa, {
        acao: atual ? 'alteracao' : 'criacao',
        colecao: 'despesas',
        docId: id,
        antes: atual ?? null,
        depois: { ...atual, ...campos },
      })
  }
  // Waits for the end of the loop because it needs the complete list of expenses created in this
  // call.
  await marcarOsUsosDeAntes(t, raiz, criadas)
  return resposta
}
