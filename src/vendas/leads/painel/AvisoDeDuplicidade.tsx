/*
 * Warns that the lead being written may already exist, with up to three independent notices at
 * once. A lead with the same document blocks, a client with the same document only informs, and an
 * equal name can be accepted by the user. The component decides nothing by itself: it shows the
 * matches it receives and reports the clicks through the two callbacks.
 */
import { comPontoFinal } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Botao } from '@/data/ui/pagina/Botao'
import type { Duplicata } from '../duplicatas'
import type { DuplicatasNaTela } from './formularioDoLead'

interface Props extends DuplicatasNaTela {
  /**
   * Removes only the button that accepts the name. The notice stays, as the match is still true.
   */
  nomeJaAceito: boolean
  /**
   * Changes just the wording of that button, between creating and saving.
   */
  novo: boolean
  aoAbrir: (leadId: string) => void
  aoGravarMesmoAssim: () => void
}

const comEtapa = ({ nome, etapa }: Duplicata) => (etapa ? `${nome} (${etapa})` : nome)

export function AvisoDeDuplicidade({
  leadComMesmoDoc,
  clienteComMesmoDoc,
  mesmoNome,
  nomeJaAceito,
  novo,
  aoAbrir,
  aoGravarMesmoAssim,
}: Props) {
  // Leaves no empty box behind, which would still take up a gap in the form around it.
  if (!leadComMesmoDoc && !clienteComMesmoDoc && !mesmoNome) return null
  // Offered only for matches that are leads, because aoAbrir expects the id of a lead.
  const abrir = ({ id }: Duplicata) => (
    <BotaoCancelar variante="escritorio" onClick={() => aoAbrir(id)}>
      Abrir esse lead
    </BotaoCancelar>
  )
  return (
    <div className="flex flex-col gap-2">
      {leadComMesmoDoc && (
        <Aviso gravidade="impede" papel="status" acoes={abrir(leadComMesmoDoc)}>
          Este CNPJ já está no CRM: {comEtapa(leadComMesmoDoc)}. Não dá para gravar outro.
        </Aviso>
      )}
      {clienteComMesmoDoc && (
        <Aviso gravidade="info" papel="status">
          Já é cliente: {comPontoFinal(clienteComMesmoDoc.nome)} Pode seguir se for uma venda nova.
        </Aviso>
      )}
      {mesmoNome && (
        <Aviso
          papel="status"
          acoes={
            <>
              {mesmoNome.tipo === 'lead' && abrir(mesmoNome)}
              {!nomeJaAceito && (
                <Botao variante="escritorio" onClick={aoGravarMesmoAssim}>
                  {novo ? 'Criar mesmo assim' : 'Gravar mesmo assim'}
                </Botao>
              )}
            </>
          }
        >
          {mesmoNome.tipo === 'cliente'
            ? `Já existe um cliente com este nome: ${comPontoFinal(mesmoNome.nome)}`
            : `Já existe um lead com este nome: ${comEtapa(mesmoNome)}.`}
        </Aviso>
      )}
    </div>
  )
}
