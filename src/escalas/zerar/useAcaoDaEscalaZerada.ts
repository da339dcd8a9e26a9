import { useState } from 'react'
import {
  type AcaoDaEscalaZerada,
  lancarEscalaZerada,
  mensagemDoErroDoServidor,
} from '@/afastamentos/inss/lancarEscalaZerada'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'

export type AcoesDaAba = ReturnType<typeof useAcaoDaEscalaZerada>

export function useAcaoDaEscalaZerada() {
  const notify = useToast()
  const [ocupado, setOcupado] = useState(false)
  const [erro, setErro] = useState('')

  /** Responde se gravou. */
  async function executar(acao: AcaoDaEscalaZerada, aviso: string): Promise<boolean> {
    setErro('')
    setOcupado(true)
    try {
      const resposta = await lancarEscalaZerada(acao, pedirConfirmacao)
      if (!resposta) return false
      // O servidor refaz a conta com o que está guardado, e pode recusar quem a tela aceitou.
      const [pulado] = resposta.pulados
      if (pulado) {
        setErro(`Não dá para zerar: ${pulado.texto}.`)
        return false
      }
      const { recolhidos, erro: dosTurnos } = resposta.turnos
      notify(recolhidos ? `${aviso} ${recolhidos} turno(s) já publicados nesses dias foram retirados.` : aviso)
      if (dosTurnos) notify(`Atenção: ${dosTurnos}`, 'error')
      return true
    } catch (falha) {
      setErro(`Não consegui gravar: ${mensagemDoErroDoServidor(falha)}. Nada foi alterado.`)
      return false
    } finally {
      setOcupado(false)
    }
  }
  return { ocupado, erro, setErro, executar }
}
