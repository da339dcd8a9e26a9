/*
 * Marks a single day of a single person as an external record. It reads what exists around that
 * day, runs the same preview used for larger batches, and saves only when the day would enter. The
 * answer is null when saved and a sentence with the reason when refused; a read or write that
 * fails rejects the promise instead.
 */
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { lerNaPagina, lerUmaVez } from '@/data/leituras/umaVez'
import { filtroDaPessoa } from '@/escalas/batidas/batidasReunidas'
import { lerRegistrosCom } from '@/escalas/batidas/registrosDoPonto'
import { gravarLoteExterno } from '../gravarLote'
import { comAPrincipalNaFrente } from '../grupo'
import { textoDeForaDoLote } from './foraDoLote'
import { type PedidoDaPrevia, type PreviaDoLote, previaDoLote, TEXTO_DA_SITUACAO } from './previaDoLote'

const SO_DIA_DE_TRABALHO =
  ' — o registro externo só vale para dia de trabalho; se a pessoa trabalhou na folga, digite os horários reais'

/**
 * Someone in fora has no entry in pessoas, so that reason is looked at first. Only 'entra' passes:
 * a day still to come is refused here, although temOQueGravar accepts it in a batch.
 */
function porQueNaoEntra({ fora, pessoas }: PreviaDoLote): string | null {
  if (fora[0]) return textoDeForaDoLote(fora[0].motivo)
  const situacao = pessoas[0]?.dias[0]?.situacao
  if (situacao === 'entra') return null
  if (!situacao) return 'o dia não é de trabalho na escala'
  return TEXTO_DA_SITUACAO[situacao] + (situacao === 'folga' || situacao === 'feriado' ? SO_DIA_DE_TRABALHO : '')
}

/** Um lote de um dia e de uma pessoa. Devolve por que não o gravou. */
export async function marcarDiaExterno(
  pessoa: Funcionario,
  dia: Dia,
  config: PedidoDaPrevia['config'],
  mesFechado: boolean,
): Promise<string | null> {
  const periodo = { de: dia, ate: dia }
  const [registros, lotacoes, postos] = await Promise.all([
    lerRegistrosCom(lerNaPagina, periodo, pessoa.id),
    lerNaPagina('escalas', ...filtroDaPessoa(pessoa.id)),
    lerUmaVez('postos'),
  ])
  const previa = previaDoLote({
    ...periodo,
    ...registros,
    postos,
    config,
    hoje: hoje(),
    funcionarios: [pessoa],
    escalas: comAPrincipalNaFrente(lotacoes),
    // One day touches one month, so the same answer serves whatever month the preview asks about.
    folhaFechada: () => mesFechado,
  })
  const recusa = porQueNaoEntra(previa)
  if (recusa) return `Não marquei como registro externo: ${recusa}.`
  // Reaching this point means pessoas[0] exists and its day is 'entra', which is why both counts
  // can be a fixed 1.
  await gravarLoteExterno({
    inicio: dia,
    fim: dia,
    previstos: 1,
    motivo: 'Lançado pela ficha: ponto marcado em outro sistema',
    filtro: 'Ficha do colaborador',
    pessoas: [{ funcionarioId: pessoa.id, nome: pessoa.nome, escalaIds: previa.pessoas[0]!.escalaIds, dias: 1 }],
  })
  return null
}
