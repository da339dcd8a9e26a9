/*
 * Offers a button that asks for the address receiving the summary of open shifts and stores it in
 * the config document for schedules. The current address is read live, fills in the question and
 * serves as the button's tooltip.
 */
import { Mail } from 'lucide-react'
import { setItem } from '@/data/gravacao/itens'
import { useDoc } from '@/data/leituras/ganchos'
import { emailValido } from '@/data/texto/email'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import type { AjustesDaEscala } from '../tipos'

/** Para onde vai, toda noite, o resumo das vagas do dia seguinte. */
export function EmailDoResumo() {
  const notify = useToast()
  const { gravar, gravando } = useGravacao()
  const { data: ajustes, carregando } = useDoc<AjustesDaEscala>('config', 'escalas')

  // Nothing is written when the question is cancelled or the address is invalid.
  async function escolher() {
    const escrito = await pedirTexto({
      titulo: 'Resumo das vagas por e-mail',
      tom: 'info',
      mensagem: 'Todo dia, às 18h, este endereço recebe as vagas abertas do dia seguinte. Em branco, ninguém recebe.',
      rotulo: 'E-mail',
      inicial: ajustes?.emailDoResumo,
      minimo: 0,
      umaLinha: true,
      confirmar: 'Salvar',
    })
    // Null means cancelled, while an empty text is a real answer that turns the e-mail off. That
    // is why minimo is 0 and this test compares with null.
    if (escrito === null) return
    const emailDoResumo = escrito.trim()
    // Checked after trimming, so a field holding just spaces counts as empty and skips the
    // validation.
    if (emailDoResumo && !emailValido(emailDoResumo)) return notify('Este e-mail não é válido. Nada mudou.', 'error')
    await gravar(async () => {
      await setItem('config', 'escalas', { emailDoResumo })
      return emailDoResumo
        ? `O resumo das vagas vai para ${emailDoResumo}.`
        : 'O resumo das vagas não vai mais por e-mail.'
    }, 'gravar o endereço')
  }

  return (
    <Botao
      variante="secundario"
      icone={<Mail aria-hidden size={16} />}
      disabled={carregando || gravando}
      title={ajustes?.emailDoResumo}
      onClick={escolher}
    >
      Resumo das vagas
    </Botao>
  )
}
