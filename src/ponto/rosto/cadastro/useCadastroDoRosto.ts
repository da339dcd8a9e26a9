/*
 * Carries one face from reading to saving, asking for confirmation in between when the verdict
 * requires it. `aberta` is consulted after each wait, since the window may close while a reading,
 * a saving or a question is pending.
 */
import { useEffect, useRef, useState } from 'react'
import type { VereditoDoCadastro } from '@/data/rosto/vereditoDoCadastro'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { type DonoDoRosto, gravarBiometria } from './gravarBiometria'
import type { Contar, RostoLido } from './lerRosto'

const gravarMesmoAssim = ({ recado }: VereditoDoCadastro, nome: string) =>
  pedirConfirmacao({
    titulo: `Gravar este rosto para ${nome}?`,
    tom: 'atencao',
    mensagem: recado,
    confirmar: 'Gravar mesmo assim',
    cancelar: 'Não gravar',
  })

/** Uma leitura de cada vez, da câmera ou de uma foto, até a gravação. `passo` é vazio enquanto não há nenhuma. */
export function useCadastroDoRosto(dono: DonoDoRosto, aoConcluir: () => void) {
  const notify = useToast()
  const [passo, setPasso] = useState('')
  const [erro, setErro] = useState('')
  // A ref rather than state, so code resuming after a wait sees the present value and not the one
  // from its render.
  const aberta = useRef(false)
  useEffect(() => {
    aberta.current = true
    return () => {
      aberta.current = false
    }
  }, [])

  async function gravar(rosto: RostoLido, confirmado: boolean): Promise<void> {
    // Quem fechou a janela no meio da leitura desistiu dela.
    if (!aberta.current) return
    // Once this call has started, closing the window doesn't undo it, so the success notice
    // appears either way.
    const { desfecho, veredito } = await gravarBiometria(dono, rosto, confirmado)
    if (desfecho !== 'a-confirmar') {
      notify(`Biometria de ${dono.nome} ${desfecho}!`, 'success')
      // Saves the same reading again, with no new capture. A confirmed call never answers
      // 'a-confirmar', so this repeats once at most; a refusal ends quietly.
      if (aberta.current) aoConcluir()
    } else if (aberta.current && (await gravarMesmoAssim(veredito, dono.nome))) await gravar(rosto, true)
  }

  async function cadastrar(ler: (contar: Contar) => Promise<RostoLido>, semMotivo: string): Promise<void> {
    setErro('')
    try {
      await gravar(await ler(setPasso), false)
    } catch (falha) {
      const frase = falha instanceof Error && falha.message ? mensagemDeErro(falha, 'gravar o rosto') : semMotivo
      // With the window gone there is nowhere to show the error, so it becomes a notice.
      if (aberta.current) setErro(frase)
      else notify(frase, 'error')
    } finally {
      // Runs after success, failure or refusal alike; without it the buttons would stay disabled.
      setPasso('')
    }
  }

  return { passo, erro, cadastrar }
}
