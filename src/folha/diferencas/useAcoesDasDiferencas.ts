/*
 * Gives a screen two actions over the differences of a paid month: posting them to the next month,
 * or dismissing them with a written reason. Posting hands the work to another function and reports
 * what it answers. Dismissing asks for the reason, builds one record per person and writes the
 * records in slices. Only posting moves the lancando flag.
 */
import { useState } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { fatiar } from '@/data/empresa/fatiar'
import { gravarEmLote, type ItemDoLote } from '@/data/gravacao/lote'
import { pluralizar } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { lancarDiferencasNoMesSeguinte } from './lancarDiferencas'
import { dispensarDiferencas, idDoRecado, MINIMO_DO_MOTIVO_DO_ACERTO } from './recados'
import type { PessoaComDiferencas } from './tipos'

const POR_GRAVACAO = 500

export function useAcoesDasDiferencas(mesPago: Mes) {
  const { ator } = useAuth()
  const notificar = useToast()
  const [lancando, setLancando] = useState(false)

  async function lancar(pedido: Omit<Parameters<typeof lancarDiferencasNoMesSeguinte>[0], 'mesPago'>) {
    setLancando(true)
    const { feito, erro } = await lancarDiferencasNoMesSeguinte({ ...pedido, mesPago })
    setLancando(false)
    // The two tests are independent: if the call returns both a message and an error, both are
    // shown.
    if (feito) notificar(feito)
    if (erro) notificar(erro, 'error')
  }

  async function dispensar(pessoas: readonly PessoaComDiferencas[]) {
    const uma = pessoas.length === 1
    const motivo = await pedirTexto({
      titulo: `Não é erro: ${uma ? pessoas[0]!.funcionarioNome : pluralizar(pessoas.length, 'pessoa', 'pessoas')}`,
      mensagem: `Nada é lançado, e ${uma ? 'a pessoa sai da lista até a conta dela' : 'elas saem da lista até a conta de cada uma'} mudar de novo.`,
      rotulo: 'Por que não é erro',
      minimo: MINIMO_DO_MOTIVO_DO_ACERTO,
      maximo: 500,
      confirmar: 'Guardar',
    })
    // A null answer ends the action here, with no record built and no notice given.
    if (motivo === null) return
    const itens: ItemDoLote[] = []
    for (const d of pessoas) {
      const { corpo, erro } = dispensarDiferencas(d, mesPago, motivo, ator ?? {}, agoraEmISO())
      // The records are all built before the first write, so one refusal stops the action with
      // nobody dismissed.
      if (!corpo) return notificar(erro, 'error')
      itens.push({ name: 'recados_do_mes_fechado', id: idDoRecado(mesPago, d.funcionarioId), data: corpo })
    }
    try {
      // Slices are written one after another: 1,200 people go as 500, 500 and 200. A failure skips
      // the slices still to come and leads to the error notice.
      for (const parte of fatiar(itens, POR_GRAVACAO)) await gravarEmLote(parte)
      notificar(`Guardado. Se a conta mudar de novo, ${uma ? 'a pessoa volta' : 'elas voltam'} para a lista.`)
    } catch (falha) {
      notificar(`Não gravou: ${mensagemDeErro(falha)}`, 'error')
    }
  }

  return { lancando, lancar, dispensar }
}
