/*
 * Moves money between two active accounts that are not cash drawers, through a server function.
 * The form holds only ids, the amount and the confirmation; the account objects are looked up on
 * each render for validation and display. The server receives the ids and today's date, and its
 * answer supplies the warnings and the wording of the success message.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { AvisoDaTransferencia } from '../entreEmpresas/AvisoEntreEmpresas'
import { errosDaTransferencia } from './conferirTransferencia'
import { SeletorDeConta } from './SeletorDeConta'
import { ehCaixa } from './tipos'
import { useContas } from './useContas'

/**
 * The import sits inside a type, so it gives the call its signature without pulling the server
 * module into the browser bundle.
 */
const transferirEntreContas =
  noServidor<typeof import('../servidor/transferirEntreContas.funcao')>('transferirEntreContas')

export function JanelaDeTransferir({ aoFechar }: { aoFechar: () => void }) {
  const notificar = useToast()
  const contas = useContas().ativas.filter(conta => !ehCaixa(conta))
  // The key is generated once per opening of the dialog, so a retry after a failure carries the
  // same key as the first attempt.
  const [form, setForm] = useState(() => ({
    chave: novoId(),
    deContaId: '',
    paraContaId: '',
    valorCentavos: 0,
    confirmouEntreEmpresas: false,
  }))
  const mudar = (campos: Partial<typeof form>) => setForm({ ...form, ...campos })
  // Searches the filtered list, so an account that becomes inactive while the dialog is open turns
  // undefined and validation asks for it again.
  const [de, para] = [form.deContaId, form.paraContaId].map(id => contas.find(conta => conta.id === id))

  // The date is taken at render time and is not part of the form state, so it is never an editable
  // value.
  const pedido = { ...form, em: hoje() }
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaTransferencia({ ...pedido, de, para }))

  async function transferir() {
    // The checks on de and para also narrow their types, which the message below depends on.
    if (cobrarErros() || !de || !para) return
    const { avisos, entreEmpresas } = await transferirEntreContas(pedido)
    // These warnings arrive after the transfer went through; the error style only makes them stand
    // out, and the success text is still returned.
    for (const aviso of avisos) notificar(aviso, 'error')
    const como = entreEmpresas ? 'registrado como empréstimo entre empresas do grupo' : 'sem virar despesa'
    return `${formatarCentavos(form.valorCentavos)} de ${de.apelido} para ${para.apelido} — ${como}.`
  }

  // Choosing another account on either side clears the confirmation between companies, because it
  // was given for the previous pair. Both changes go in one call to mudar, which would otherwise
  // lose the first.
  return (
    <JanelaDeAcao
      title="Transferir entre contas"
      subtitulo="Com a data de hoje. O dinheiro de um caixa anda por sangria e suprimento."
      aoFechar={aoFechar}
      principal={{ rotulo: 'Transferir', oQueSeFazia: 'a transferência', fazer: transferir }}
    >
      {(['deContaId', 'paraContaId'] as const).map(campo => (
        <CampoForm
          key={campo}
          required
          label={campo === 'deContaId' ? 'Conta de origem' : 'Conta de destino'}
          error={erros[campo]}
        >
          <SeletorDeConta
            contas={contas}
            value={form[campo]}
            aoMudar={id => mudar({ [campo]: id, confirmouEntreEmpresas: false })}
          />
        </CampoForm>
      ))}
      <CampoForm label="Valor" required error={erros.valorCentavos}>
        <CampoDinheiro valueCents={form.valorCentavos} aoMudar={valorCentavos => mudar({ valorCentavos })} />
      </CampoForm>
      {de && para && (
        <AvisoDaTransferencia
          origem={de}
          destino={para}
          confirmado={form.confirmouEntreEmpresas}
          aoConfirmar={confirmouEntreEmpresas => mudar({ confirmouEntreEmpresas })}
        />
      )}
    </JanelaDeAcao>
  )
}
