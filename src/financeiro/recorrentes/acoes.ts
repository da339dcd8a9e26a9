/*
 * Holds the actions a person takes on a conta fixa: launch its next month now, switch it on or
 * off, delete it, or carry a despesa's classification over to it. Those behind a button return the
 * sentence to show on success and throw an Error with a readable message on failure. Month and
 * field rules come from mesesDaContaFixa and modelo; here they are joined to reading, asking and
 * writing.
 */
import { onde } from '@nuvem/cliente/banco'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { hoje } from '@/data/calendario/fuso'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { deleteItem, updateItem } from '@/data/gravacao/itens'
import type { Despesa } from '@/data/lancamentos/despesa'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { gravarEmLevas } from '../pagar/chamadas'
import { JA_GRAVADO } from '../pagar/recusaDaDespesa'
import { despesaDaContaFixa, idDaContaFixaNoMes, proximaCompetenciaDaContaFixa } from './mesesDaContaFixa'
import { classificacaoDe, decidirClassificacaoDaContaFixa, periodicidadeEmTexto } from './modelo'
import type { ContaFixa } from './tipos'

/**
 * Builds a handler for catch that always throws, so the awaited value keeps its type and the code
 * after it runs on success alone.
 */
export const naoConsegui = (verbo: string) => (erro: unknown) => {
  throw new Error(`Não consegui ${verbo}: ${mensagemDeErro(erro)}`)
}

export async function lancarAgora(conta: ContaFixa, dp: ParametrosDoDp): Promise<string> {
  // Compared with false on purpose: a conta with no ativo field counts as switched on, here and in
  // ligarOuDesligar.
  if (conta.ativo === false) throw new Error('Conta desligada não lança. Religue primeiro.')
  // Read at the moment of the click, so that the next month is chosen from what is already
  // launched and not from a list held on screen.
  const lancadas = await lerUmaVez('despesas', onde('contaFixaId', '==', conta.id)).catch(naoConsegui('lançar'))
  const mes = proximaCompetenciaDaContaFixa(conta, lancadas, hoje(), dp.fechadoAte)
  if (!mes) throw new Error('Não há competência para lançar — vigência encerrada ou tudo já está lançado.')
  const campos = despesaDaContaFixa(conta, mes, dp, 'tela')
  // Failure comes in two ways: the call may reject, which naoConsegui rewords, or it may resolve
  // with a refusal. One item is sent, so the first refusal is the only one that matters. The id is
  // built from conta and month, hence a second launch of that month meets the same id and gets its
  // own message.
  const [recusa] = await gravarEmLevas([{ op: 'criar', id: idDaContaFixaNoMes(conta.id, mes), campos }]).catch(
    naoConsegui('lançar'),
  )
  if (recusa?.erro === JA_GRAVADO) throw new Error(`${mesBr(mes)} já está lançada em Contas a Pagar.`)
  if (recusa) throw new Error(`Não consegui lançar: ${recusa.erro}`)
  return `${mesBr(mes)} lançada em Contas a Pagar — vence ${diaBr(campos.dataVencimento)}.`
}

export async function ligarOuDesligar({ id, ativo }: ContaFixa): Promise<string> {
  await updateItem('contas_fixas', id, { ativo: ativo === false }).catch(naoConsegui('gravar'))
  return ativo === false ? 'Conta religada.' : 'Conta desligada: não prevê nem lança mais.'
}

/** Nulo se a pessoa desistiu. */
export async function apagarModelo(conta: ContaFixa): Promise<string | null> {
  const confirmou = await pedirConfirmacao({
    titulo: 'Apagar o modelo de conta fixa?',
    tom: 'perigo',
    mensagem:
      'O modelo deixa de lançar. As contas que ele já criou continuam em Contas a Pagar.\n\nSe é só por um tempo, prefira Desligar.',
    detalhes: [
      { rotulo: 'Modelo', valor: [conta.fornecedorNome, conta.descricao].filter(Boolean).join(' — ') },
      {
        rotulo: 'Valor',
        valor: `${formatarCentavos(conta.valorCentavos)} (${periodicidadeEmTexto(conta.periodicidadeMeses)})`,
      },
      { rotulo: 'Vencimento', valor: `dia ${conta.diaVencimento}` },
    ],
    aviso: 'Apagar não tem volta: para lançar de novo, é preciso cadastrar o modelo outra vez.',
    confirmar: 'Apagar o modelo',
    cancelar: 'Manter',
  })
  if (!confirmou) return null
  await deleteItem('contas_fixas', conta.id).catch(naoConsegui('apagar'))
  return 'Modelo apagado. Os lançamentos já criados continuam em Contas a Pagar.'
}

/**
 * The cancel button is an answer here, not a way out: the despesa stands as it is and the modelo
 * keeps its old classification.
 */
const valeParaAsProximas = () =>
  pedirConfirmacao({
    titulo: 'Usar esta classificação também nas próximas?',
    mensagem: 'Esta conta se repete e as próximas usam outra categoria ou outro centro de custo.',
    detalhes: [
      { rotulo: 'Só este lançamento', valor: 'as próximas continuam como estão' },
      { rotulo: 'Este e os próximos', valor: 'vale para as contas que ainda não foram criadas' },
    ],
    confirmar: 'Este e os próximos',
    cancelar: 'Só este lançamento',
  })

export async function levarClassificacaoAsProximas(contaFixaId: string, despesa: Despesa): Promise<void> {
  // A query by id gives an empty list when the modelo no longer exists, and the decision then
  // falls to 'nada'.
  const [modelo] = await lerUmaVez('contas_fixas', onde(CAMPO_ID, '==', contaFixaId))
  const decisao = modelo ? decidirClassificacaoDaContaFixa(modelo, despesa) : 'nada'
  // The question opens for 'perguntar' alone; 'gravar' writes straight away. All three
  // classification fields are written together, blanks included, so a move from a posto to a
  // centro de custo also clears the old posto.
  if (decisao === 'gravar' || (decisao === 'perguntar' && (await valeParaAsProximas())))
    await updateItem('contas_fixas', contaFixaId, classificacaoDe(despesa))
}
