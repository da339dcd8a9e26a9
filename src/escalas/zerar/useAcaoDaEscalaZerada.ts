import { useState } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { avisoDeQuemAindaCobre } from '../agenda/cobrir/quemAindaCobre'
import { SE_JA_SE_PUBLICOU } from '../agenda/turno'
import { type AcaoDaEscalaZerada, lancarEscalaZerada, mensagemDoErroDoServidor } from './lancarEscalaZerada'
import { turnosNoAviso } from './turnosNoAviso'

/** Os dias em que a pessoa volta a trabalhar. */
export interface DiasDeVolta extends Periodo {
  funcionarioId: string
}

export type AcoesDaAba = ReturnType<typeof useAcaoDaEscalaZerada>

export function useAcaoDaEscalaZerada() {
  const notify = useToast()
  const [erro, setErro] = useState('')
  const { gravar, gravando: ocupado } = useGravacao({
    frase: falha => `Não consegui gravar: ${mensagemDoErroDoServidor(falha)}. Nada foi alterado.`,
    mostrarErro: setErro,
  })

  /** Responde se gravou. */
  const executar = (acao: AcaoDaEscalaZerada, aviso: string, volta?: DiasDeVolta): Promise<boolean> =>
    gravar(async () => {
      const resposta = await lancarEscalaZerada(acao, pedirConfirmacao)
      if (!resposta) return null
      // O servidor refaz a conta com o que está guardado, e pode recusar quem a tela aceitou.
      const [pulado] = resposta.pulados
      if (pulado) {
        setErro(`Não dá para zerar: ${pulado.texto}.`)
        return null
      }
      // Os turnos que o período tirou da escala não voltam com a pessoa.
      const publicar = !!volta && [volta.de, hoje()].every(dia => dia <= volta.ate)
      notify([aviso, ...(publicar ? [SE_JA_SE_PUBLICOU] : []), ...turnosNoAviso(resposta.turnos)].join(' '))
      const aindaCobrem = volta && (await avisoDeQuemAindaCobre(volta.funcionarioId, volta))
      if (aindaCobrem) notify(`Atenção: ${aindaCobrem}`, 'error')
      if (resposta.turnos.erro) notify(`Atenção: ${resposta.turnos.erro}`, 'error')
      return ''
    })
  return { ocupado, erro, setErro, executar }
}
