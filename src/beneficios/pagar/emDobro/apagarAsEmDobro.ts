/*
 * Words the confirmation for a set of duplicated benefit rows and then deletes them one by one.
 * Each row is read again and judged again just before its deletion, because the list on screen may
 * be out of date by then. A refusal or an error becomes a reason attached to that row and does not
 * stop the others. The audit entry is written at the end and covers just the rows that went.
 */
import { onde } from '@nuvem/cliente/banco'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { registrarAcaoNaTrilha } from '@/data/trilha/registrar'
import type { PedidoDeConfirmacao } from '@/data/ui/janelas/perguntas'
import { despesaGravar } from '@/financeiro/pagar/chamadas'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { motivoParaNaoApagar } from '../veredictoDaConta'
import { AINDA_EM_DOBRO, type LinhaEmDobro, resumoDaLimpeza } from './limpezaBeneficiosEmDobro'

export function perguntaDaLimpeza(linhas: readonly LinhaEmDobro[]): PedidoDeConfirmacao {
  const { quantas, totalCentavos } = resumoDaLimpeza(linhas)
  // Months are "YYYY-MM" text, so a plain sort puts them in calendar order; the Set keeps one of
  // each.
  const meses = [...new Set(linhas.map(({ competencia }) => competencia))].sort()
  return {
    titulo: `Apagar ${quantas} ${quantas === 1 ? 'lançamento' : 'lançamentos'} de benefícios em dobro?`,
    tom: 'perigo',
    mensagem:
      'São lançamentos “Folha — benefícios” que repetiam o VT+VR já lançado nas linhas de vale-transporte e vale-refeição. Não saiu dinheiro por nenhum deles.\n\nCada um é relido antes de apagar: se alguém pagou ou mandou para o banco depois que a lista foi montada, ele fica.',
    detalhes: [
      { rotulo: 'Lançamentos', valor: quantas },
      { rotulo: 'Soma', valor: formatarCentavos(totalCentavos) },
      { rotulo: meses.length > 1 ? 'Competências' : 'Competência', valor: meses.map(mesBr).join(', ') },
      { rotulo: 'Postos', valor: new Set(linhas.map(({ postoId }) => postoId)).size },
    ],
    aviso: 'A exclusão fica registrada na trilha de auditoria com o seu nome.',
    confirmar: quantas === 1 ? 'Apagar o lançamento' : `Apagar os ${quantas} lançamentos`,
    cancelar: 'Voltar',
  }
}

/** Dá o motivo, se a conta ficou. */
async function apagar(id: string, fechadoAte?: string | null): Promise<string | null> {
  try {
    // When no document has this id the result is empty and conta becomes null, which is what
    // motivoParaNaoApagar then has to judge.
    const [conta = null] = await lerUmaVez('despesas', onde(CAMPO_ID, '==', id))
    const motivo = motivoParaNaoApagar(conta, hoje(), fechadoAte, AINDA_EM_DOBRO)
    // The delete is sent only if there is no motive to keep the row. After it, the first refusal's
    // text is the reason, and null means the row was deleted.
    return motivo ?? (await despesaGravar({ operacoes: [{ op: 'apagar', id }] })).recusas[0]?.erro ?? null
  } catch (erro) {
    // Turning the failure into a reason lets the loop in apagarAsEmDobro carry on with the next
    // row.
    return mensagemDeErro(erro, 'apagar este lançamento')
  }
}

/** Dá as que ficaram, cada uma com o seu motivo. */
export async function apagarAsEmDobro(linhas: readonly LinhaEmDobro[], autor: string, fechadoAte?: string | null) {
  const apagadas: LinhaEmDobro[] = []
  const ficaram: { linha: LinhaEmDobro; motivo: string }[] = []
  for (const linha of linhas) {
    const motivo = await apagar(linha.id, fechadoAte)
    if (motivo) ficaram.push({ linha, motivo })
    else apagadas.push(linha)
  }
  // Totals come from the deleted rows alone, so with 1 of 2 deleted the entry states 1 and its
  // value. If nothing was deleted, no entry is made.
  const { quantas, totalCentavos } = resumoDaLimpeza(apagadas)
  if (quantas)
    registrarAcaoNaTrilha({
      colecao: 'despesas',
      docId: `limpeza-vtvr-em-dobro-${hoje()}`,
      alvo: 'Limpeza do VT+VR em dobro',
      resumo: `${autor} apagou ${quantas} lançamento(s) "Folha — benefícios" que repetiam o VT+VR, somando ${formatarCentavos(totalCentavos)}: ${apagadas.map(({ id }) => id).join(', ')}`,
    })
  return ficaram
}
