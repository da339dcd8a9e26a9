/*
 * A dialog that collects the reason for cancelling a nota or replacing it with another. comCodigo
 * switches between the two uses: it adds the choice of national code and changes the label and
 * colour of the main button. The dialog checks the reason and shows that work is under way, but
 * the operation itself, the closing and the report of a failure belong to the caller.
 */
import { LoaderCircle } from 'lucide-react'
import { useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Janela } from '@/data/ui/janelas/Janela'
import { conferirMotivoDaNota } from './motivoDaNota'
import { CODIGOS_DA_SUBSTITUICAO, type CodigoDaSubstituicao } from './tipos'

/**
 * The Record ties the labels to the code type, so a code added there without a label does not
 * compile.
 */
const MOTIVOS: Record<CodigoDaSubstituicao, string> = {
  '01': 'Desenquadramento do Simples Nacional',
  '02': 'Enquadramento no Simples Nacional',
  '03': 'Inclusão retroativa de imunidade ou isenção',
  '04': 'Exclusão retroativa de imunidade ou isenção',
  '05': 'Rejeição pelo tomador responsável pelo tributo',
  '99': 'Outros',
}

interface Props {
  aberta: boolean
  titulo: string
  aviso: string
  /** Com o código, é uma substituição. */
  comCodigo?: boolean
  /**
   * Called when the user leaves the dialog; a successful confirmation does not call it from here,
   * so the caller has to change aberta.
   */
  aoFechar: () => void
  /** Responde se deu certo; quem conta a falha é quem chama. */
  aoConfirmar: (motivo: string, codigo: CodigoDaSubstituicao) => Promise<boolean>
}

export function JanelaDeCancelarOuSubstituir({ aberta, titulo, aviso, comCodigo, aoFechar, aoConfirmar }: Props) {
  const [motivo, setMotivo] = useState('')
  // The code goes to aoConfirmar in both uses. In a cancellation the selector is absent, so it is
  // still '99' and the caller can disregard it.
  const [codigo, setCodigo] = useState<CodigoDaSubstituicao>('99')
  const [trabalhando, setTrabalhando] = useState(false)
  // Worked out on each keystroke. It disables the main button even while the field is empty,
  // whereas the message under the field waits until something has been typed.
  const erro = conferirMotivoDaNota(motivo)

  async function confirmar() {
    setTrabalhando(true)
    // The finally releases the button whether the promise resolves or rejects.
    const deuCerto = await aoConfirmar(motivo.trim(), codigo).finally(() => setTrabalhando(false))
    // The text is cleared only on success; after a failure it stays, so the user can try again
    // without writing it anew.
    if (deuCerto) setMotivo('')
  }

  return (
    <Janela
      open={aberta}
      aoFechar={aoFechar}
      title={titulo}
      sair="Voltar"
      principal={{
        rotulo: comCodigo ? 'Emitir a substituta' : 'Pedir o cancelamento',
        fazendo: 'Gravando…',
        gravando: trabalhando,
        disabled: !!erro,
        variante: comCodigo ? 'primario' : 'perigo',
        icone: trabalhando && <LoaderCircle size={16} className="animate-spin" />,
        aoClicar: confirmar,
      }}
    >
      <div className="space-y-4">
        <Aviso>{aviso}</Aviso>
        {comCodigo && (
          <CampoForm label="Motivo da substituição (código nacional)">
            <Selecao
              value={codigo}
              aoEscolher={valor => setCodigo(valor as CodigoDaSubstituicao)}
              opcoes={CODIGOS_DA_SUBSTITUICAO.map(um => ({ id: um, nome: `${um} — ${MOTIVOS[um]}` }))}
            />
          </CampoForm>
        )}
        <CampoForm label="Explique o motivo (vai para a prefeitura)" hint="De 15 a 255 letras." error={motivo && erro}>
          <CaixaDeTexto
            value={motivo}
            placeholder="Ex.: valor faturado em duplicidade no mês de setembro"
            aoMudar={setMotivo}
          />
        </CampoForm>
      </div>
    </Janela>
  )
}
