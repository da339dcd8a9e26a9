import { useState } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { setItem } from '@/data/gravacao/itens'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { lancarDiferencasNoMesSeguinte } from './lancarDiferencas'
import { dispensarDiferencas, idDoRecado, MINIMO_DO_MOTIVO_DO_ACERTO } from './recados'
import type { PessoaComDiferencas } from './tipos'

export function useAcoesDasDiferencas(mesPago: Mes) {
  const { ator } = useAuth()
  const notificar = useToast()
  const [lancando, setLancando] = useState(false)

  async function lancar(pedido: Omit<Parameters<typeof lancarDiferencasNoMesSeguinte>[0], 'mesPago'>) {
    setLancando(true)
    const { feito, erro } = await lancarDiferencasNoMesSeguinte({ ...pedido, mesPago })
    setLancando(false)
    if (feito) notificar(feito)
    if (erro) notificar(erro, 'error')
  }

  async function dispensarPessoa(d: PessoaComDiferencas) {
    const motivo = await pedirTexto({
      titulo: `Não é erro: ${d.funcionarioNome}`,
      mensagem: 'Nada é lançado, e a pessoa sai da lista até a conta dela mudar de novo.',
      rotulo: 'Por que não é erro',
      minimo: MINIMO_DO_MOTIVO_DO_ACERTO,
      maximo: 500,
      confirmar: 'Guardar',
    })
    if (motivo === null) return
    const { corpo, erro } = dispensarDiferencas(d, mesPago, motivo, ator ?? {}, agoraEmISO())
    if (!corpo) return notificar(erro, 'error')
    await setItem('recados_do_mes_fechado', idDoRecado(mesPago, d.funcionarioId), corpo).then(
      () => notificar('Guardado. Se a conta mudar de novo, a pessoa volta para a lista.'),
      falha => notificar(`Não gravou: ${mensagemDeErro(falha)}`, 'error'),
    )
  }

  return { lancando, lancar, dispensarPessoa }
}
