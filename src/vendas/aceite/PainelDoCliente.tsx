/*
 * Gathers what a seller can do with a proposal that has a client link: create the contract, copy,
 * send or replace the link, and see how it was read. The address is worked out first, and without
 * one nothing is rendered. What is offered after that depends on the state of the proposal and on
 * the permissions of the signed-in person. Results are reported through notifications.
 */
import { Copy, MessageCircle, RefreshCw } from 'lucide-react'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import { copiarTexto } from '@/data/aparelho/copiar'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { foiAceita } from '../propostas/leituraDaProposta'
import type { MarcaDaProposta, Proposta } from '../propostas/tipos'
import { CriarContratoDaProposta, fraseDoContrato } from './CriarContratoDaProposta'
import { enderecoDaProposta } from './caminhoDaProposta'
import { LeiturasDaProposta } from './LeiturasDaProposta'
import { enviarPorWhatsApp, trocarLinkDaProposta } from './linkDaProposta'

/**
 * `cliente` and `empresa` may be absent: the WhatsApp message then goes out without a phone number
 * and with a generic sender in place of the company name.
 */
interface Props {
  proposta: Proposta
  cliente?: Pick<Cliente, 'telefone'>
  empresa?: Pick<Empresa, 'nome'>
  /** O cliente do lead, para a proposta que ainda não diz o dela. */
  clienteIdDoLead?: string
  marca: MarcaDaProposta
}

/** De uma proposta enviada: o link do cliente, como ele a leu e o contrato que sai dela. */
export function PainelDoCliente({ proposta, cliente, empresa, clienteIdDoLead, marca }: Props) {
  const { ator, orgId } = useAuth()
  const notify = useToast()
  // `gravar` runs the link exchange and this phrase words its failure. While `gravando` is true
  // the exchange button is disabled, which keeps a second exchange from starting on top of the
  // first.
  const { gravar, gravando } = useGravacao({ frase: erro => `Não consegui trocar o link: ${motivoDoErro(erro)}.` })
  const endereco = enderecoDaProposta(orgId ?? '', proposta)
  // `enderecoDaProposta` returns an empty string while the proposal has no `tokenPublico`, so this
  // also covers a proposal that was not sent. It has to stay below the hooks.
  if (!endereco) return null
  // `contratoGeradoId` takes precedence over acceptance: once it is set, the creation component
  // gives way to a link. That also removes the success message inside it, which is why `aoCriar`
  // repeats the sentence as a notification.
  const { id, numero, papelEnviado, contratoGeradoId } = proposta
  // With no actor every action is denied. Creating a contract asks for both `inserir` and
  // `editar`, while replacing the link asks only for `editar`; copying and sending ask for
  // neither.
  const pode = (acao: string) => !!ator && atorPode(ator, acao)

  // `copiarTexto` reports a refusal by its result, and the person is then told to copy by hand.
  // The address is on screen as a link for that purpose too.
  async function copiar() {
    if (await copiarTexto(endereco)) notify('Link copiado.')
    else notify('O navegador não deixou copiar. Selecione o link e copie à mão.', 'error')
  }

  return (
    <SecaoDaPagina className="flex flex-col gap-5">
      {contratoGeradoId ? (
        <p className="text-sm text-slate-700">
          Esta proposta virou contrato.{' '}
          <LinkDeRota to={`/app/contratos?contrato=${encodeURIComponent(contratoGeradoId)}`}>
            Abrir o contrato
          </LinkDeRota>
        </p>
      ) : (
        foiAceita(proposta) &&
        pode('inserir') &&
        pode('editar') && (
          <CriarContratoDaProposta
            proposta={proposta}
            clienteIdDoLead={clienteIdDoLead}
            aoCriar={contrato => notify(fraseDoContrato(contrato))}
          />
        )
      )}
      <div className="flex flex-wrap items-center gap-2">
        <a
          href={endereco}
          target="_blank"
          rel="noreferrer"
          className="min-w-0 flex-1 basis-60 truncate font-medium text-marca-700 text-sm underline-offset-2 hover:underline"
        >
          {endereco}
        </a>
        <Botao variante="secundario" icone={<Copy aria-hidden size={16} />} onClick={copiar}>
          Copiar link
        </Botao>
        <Botao
          variante="secundario"
          icone={<MessageCircle aria-hidden size={16} />}
          onClick={() => enviarPorWhatsApp({ endereco, numero, empresa: empresa?.nome, telefone: cliente?.telefone })}
        >
          Enviar por WhatsApp
        </Botao>
        {pode('editar') && (
          <Botao
            variante="secundario"
            icone={<RefreshCw aria-hidden size={16} />}
            disabled={gravando}
            onClick={() => gravar(() => trocarLinkDaProposta(proposta))}
          >
            Trocar link
          </Botao>
        )}
      </div>
      <LeiturasDaProposta propostaId={id} papelEnviado={papelEnviado} marca={marca} />
    </SecaoDaPagina>
  )
}
