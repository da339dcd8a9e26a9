/*
 * Window for one tablet: it shows the ID and code to type into the device and lets an authorised
 * person rename it, switch it on or off, or replace the code. Only the name goes through the draft
 * and the Save button. The two buttons from botoesDoTablet write on their own, at once, without
 * waiting for Save.
 */
import { gravarEdicao } from '@/data/gravacao/edicao'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import { estaAtivo } from '@/ponto/aparelhos/dispositivo'
import { CartaoDePareamento } from '@/ponto/aparelhos/relogios/CartaoDePareamento'
import type { DispositivoPareado } from '@/ponto/tipos'
import { BotaoDeAtivar, BotaoDoCodigo } from './botoesDoTablet'

interface Props {
  tablet: DispositivoPareado
  /**
   * When false, the footer, the Save action and the code button are absent and the fieldset
   * disables the name, while the pairing card stays visible.
   */
  podeEditar: boolean
  aoFechar: () => void
}

/** O ID e o código que se digitam no tablet, e o que se muda nele. */
export function PainelDoTablet({ tablet, podeEditar, aoFechar }: Props) {
  // The page mounts this panel with the tablet's id as key, so opening another tablet starts a
  // fresh draft and does not inherit the name being typed.
  const { form, mudar, salvo, alterado } = useRascunho(() => ({ nome: tablet.nome ?? '' }))
  // Trimmed before the test, so a name made only of spaces counts as missing.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({ nome: !form.nome.trim() && 'Dê um nome ao aparelho.' }))
  const { gravar, gravando } = useGravacao()
  async function salvar() {
    if (cobrarErros()) return
    const feito = await gravar(async () => {
      // The new values carry nome alone; ativo and codigo belong to the buttons, so saving a name
      // does not send older copies of them.
      await gravarEdicao('dispositivos', tablet.id, salvo, { nome: form.nome.trim() })
      return 'Aparelho salvo.'
    }, 'salvar o aparelho')
    // Closes only after a successful write; otherwise the typed name stays on screen for another
    // try.
    if (feito) aoFechar()
  }

  return (
    <Janela
      open
      title={tablet.nome || 'Aparelho'}
      subtitulo={tablet.eventoLocalNome}
      alterada={alterado}
      aoFechar={aoFechar}
      footer={podeEditar && <BotaoDeAtivar tablet={tablet} />}
      principal={podeEditar && { rotulo: 'Salvar', gravando, aoClicar: salvar }}
    >
      <div className="flex flex-col gap-4">
        {!estaAtivo(tablet) && <Aviso>Fora do ar: nenhum tablet se pareia com ele.</Aviso>}
        <CartaoDePareamento deviceId={tablet.deviceId} codigo={tablet.codigo} />
        <fieldset disabled={!podeEditar} className="flex min-w-0 flex-col gap-4">
          <CampoForm label="Nome" required error={erros.nome}>
            <CampoTexto value={form.nome} maxLength={80} aoMudar={nome => mudar({ nome })} />
          </CampoForm>
          {podeEditar && <BotaoDoCodigo tablet={tablet} />}
        </fieldset>
      </div>
    </Janela>
  )
}
