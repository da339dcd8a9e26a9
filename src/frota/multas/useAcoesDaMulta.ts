/*
 * Gives a screen the actions that change one traffic fine. Each action asks its question first,
 * then writes to 'frota_multas' the fields worked out by the rules in ./multa, and returns the
 * sentence that tells it is done. A null in place of that sentence means the person gave up and
 * nothing was written. Status rules stay out of here, so a change to them belongs in ./multa.
 */
import { hoje } from '@/data/calendario/fuso'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { deleteItem, updateItem } from '@/data/gravacao/itens'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { type PedidoDeConfirmacao, pedirConfirmacao, pedirTexto } from '@/data/ui/janelas/perguntas'
import { fraseDaFalha } from '../falhas'
import type { MultaDeTransito } from '../tipos'
import {
  escolhaDoCondutor,
  indicacaoDaMulta,
  MINIMO_DO_MOTIVO_DA_MULTA,
  mudancaDaSituacao,
  pendenciasDaSituacaoDaMulta,
  ROTULOS_DA_MULTA,
  type SituacaoDaMulta,
  valorDaNic,
} from './multa'

/**
 * Null shows as a dash, while zero is still formatted as money.
 */
const dinheiro = (centavos: number | null): string => (centavos === null ? '—' : formatarCentavos(centavos))
const nomeDaMulta = ({ placa, auto }: MultaDeTransito): string => `${placa} · auto ${auto || 's/n'}`

/**
 * The keys are the very status values passed to mudancaDaSituacao, so renaming one changes what is
 * asked of that rule. `feito` is the sentence for afterwards and is taken out before the rest goes
 * to the question.
 */
const COM_MOTIVO = {
  'nao-indicar': {
    titulo: 'A empresa assume a multa (não indicar)?',
    mensagem:
      'Sem a indicação, além da multa a empresa recebe a NIC (CTB art. 257 §8º). Escreva por que a empresa assume.',
    tom: 'atencao',
    confirmar: 'A empresa assume',
    feito: 'Registrado: a empresa assume a multa.',
  },
  cancelada: {
    titulo: 'Cancelar a multa?',
    mensagem: 'Por exemplo: o recurso foi aceito, ou a notificação era de outro veículo. Fica gravado na multa.',
    tom: undefined,
    confirmar: 'Cancelar a multa',
    feito: 'Multa cancelada.',
  },
} as const

/**
 * No `feito` here: semMotivo makes the final sentence from ROTULOS_DA_MULTA.
 */
const SEM_MOTIVO = {
  recorrida: {
    titulo: 'Marcar como em recurso?',
    mensagem: 'Recorrer não suspende o prazo de indicar o condutor: se ainda não indicou, indique também.',
    confirmar: 'Em recurso',
  },
  paga: {
    titulo: 'Marcar como paga?',
    mensagem:
      'Guarde o comprovante de pagamento. O sistema não desconta a multa de ninguém — isso é decisão da empresa, com documento.',
    confirmar: 'Paga',
  },
} as const

/** As mudanças de uma multa, cada uma com a sua pergunta. */
export function useAcoesDaMulta(multa: MultaDeTransito, quemMarca: string) {
  const { gravar, gravando } = useGravacao({
    frase: fraseDaFalha('Não consegui gravar a multa', 'só o Administrador e o Operacional lançam multas'),
  })
  // Deleting has its own recorder because a failure there needs another sentence: the role allowed
  // to delete is not the same as the roles allowed to edit.
  const apagando = useGravacao({ frase: fraseDaFalha('Não consegui apagar', 'só o Administrador apaga multas') })
  const detalhes = [
    { rotulo: 'Multa', valor: nomeDaMulta(multa) },
    { rotulo: 'Valor', valor: dinheiro(multa.valorCentavos) },
  ]

  // The patch is already worked out when the question opens, from the fine as it was when the
  // action was called. Without a question it writes at once.
  const mudar = (patch: Partial<MultaDeTransito>, feito: string, pergunta?: PedidoDeConfirmacao) =>
    gravar(async () => {
      if (pergunta && !(await pedirConfirmacao(pergunta))) return null
      await updateItem('frota_multas', multa.id, patch)
      return feito
    })

  // Throws the first pending item without its final full stop. It has to run inside the function
  // given to gravar and before updateItem, so that the error ends the action with nothing written.
  function conferir(mudanca: Parameters<typeof pendenciasDaSituacaoDaMulta>[1]): void {
    const [pendencia] = pendenciasDaSituacaoDaMulta(multa, mudanca, hoje())
    if (pendencia) throw new Error(pendencia.replace(/\.$/, ''))
  }

  // True while either recorder is busy, so a screen can hold back both editing and deleting with
  // one flag.
  return {
    gravando: gravando || apagando.gravando,
    // The type rules out null, so this action sets or replaces a driver but cannot remove one. The
    // origem of the choice changes the question: 'uso' has a recorded use as proof, anything else
    // asks for proof to be attached.
    escolherCondutor: (condutor: NonNullable<MultaDeTransito['condutor']>) =>
      mudar(escolhaDoCondutor(multa, condutor), `Condutor escolhido: ${condutor.nome}.`, {
        titulo: `${condutor.nome} dirigia na hora da infração?`,
        mensagem:
          condutor.origem === 'uso'
            ? 'O uso registrado dessa pessoa fica como o comprovante da posse no papel da indicação.'
            : 'Sem um uso registrado, anexe à indicação o comprovante da posse (escala, ordem de serviço, relatório de rota).',
        detalhes: [detalhes[0]!, { rotulo: 'Infração', valor: dataHoraBr(multa.infracaoEm) }],
        confirmar: 'Sim, foi esta pessoa',
      }),
    // indicacaoDaMulta settles which status results: a fine already paid goes on showing as paid
    // after the driver is named.
    indicar: (indicadaEm: string) =>
      mudar(indicacaoDaMulta(multa, indicadaEm, quemMarca), 'Multa marcada como indicada.', {
        titulo: 'Marcar como indicada?',
        mensagem:
          'A multa sai da cobrança de prazo. Guarde o protocolo do Detran ou do órgão autuador junto da indicação assinada.',
        detalhes: [
          { rotulo: 'Condutor', valor: multa.condutor?.nome ?? '—' },
          { rotulo: 'Indicada em', valor: diaBr(indicadaEm) },
        ],
        confirmar: 'Marcar como indicada',
      }),
    comMotivo: (situacao: keyof typeof COM_MOTIVO) =>
      gravar(async () => {
        const { feito, ...pergunta } = COM_MOTIVO[situacao]
        const nic = { rotulo: 'NIC (2×)', valor: dinheiro(valorDaNic(multa.valorCentavos)) }
        const daEmpresa = [{ rotulo: 'Multa', valor: dinheiro(multa.valorCentavos) }, nic]
        // Assuming the fine shows its value beside the NIC, so the cost is seen before the reason
        // is written. Cancelling shows just the plate and auto number, the first item of
        // `detalhes`.
        const motivo = await pedirTexto({
          ...pergunta,
          detalhes: situacao === 'nao-indicar' ? daEmpresa : detalhes.slice(0, 1),
          rotulo: 'Motivo',
          minimo: MINIMO_DO_MOTIVO_DA_MULTA,
          maximo: 500,
          cancelar: 'Voltar',
        })
        // Null means the person went back. An empty text is not null and goes on to conferir.
        if (motivo === null) return null
        conferir({ situacao, motivo })
        await updateItem('frota_multas', multa.id, mudancaDaSituacao(multa, situacao, motivo))
        return feito
      }),
    // mudancaDaSituacao gets no reason here, and what happens to an earlier one is left to that
    // rule.
    semMotivo: (situacao: keyof typeof SEM_MOTIVO) =>
      mudar(
        mudancaDaSituacao(multa, situacao),
        `Multa marcada: ${ROTULOS_DA_MULTA[situacao as SituacaoDaMulta].toLowerCase()}.`,
        {
          ...SEM_MOTIVO[situacao],
          detalhes,
        },
      ),
    apagar: () =>
      apagando.gravar(async () => {
        const pergunta: PedidoDeConfirmacao = {
          titulo: 'Apagar esta multa?',
          mensagem:
            'Some da lista e da cobrança de prazo, e não volta. Se ela foi cancelada pelo órgão, prefira "Cancelada" — fica a trilha.',
          detalhes,
          tom: 'perigo',
          confirmar: 'Apagar a multa',
        }
        // The deletion comes after the answer because it cannot be undone; a refusal leaves
        // through null before deleteItem.
        if (!(await pedirConfirmacao(pergunta))) return null
        await deleteItem('frota_multas', multa.id)
        return 'Multa apagada.'
      }),
  }
}
