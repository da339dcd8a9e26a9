/*
 * Edits, sector by sector, who receives a client's e-mails and which sendings each sector gets,
 * then previews where each sending would go. The sector editors keep no state: they hand whole new
 * sector values up to the form. The preview works from the client as it would be after saving, so
 * it follows unsaved edits. It also reads the client's contracts, whose own addresses are listed
 * beside the sendings that use them.
 */
import { onde } from '@nuvem/cliente/banco'
import { X } from 'lucide-react'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { lerEmails } from '@/data/texto/email'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { CartaoDeLinha, LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { SecaoDoFormulario, SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import type { ContatoDoCliente } from '../tipos'
import { CampoDeEmails } from './CampoDeEmails'
import {
  type ClienteComContatos,
  type DestinoDoEnvio,
  destinoDoEnvio,
  enviosDoSetor,
  MAXIMO_POR_ENVIO,
  MAXIMO_POR_SETOR,
  nomeDoSetor,
  type SetorNoEditor,
} from './contatosDoCliente'
import { ENVIOS_AO_CLIENTE } from './enviosAoCliente'
import { type FormularioDoCliente, idDoCampoDeEmail } from './formularioDoCliente'
import { SETORES_DO_CLIENTE, type SetorDoCliente } from './setoresDoCliente'

interface PropsDaSecao {
  form: FormularioDoCliente
  erros: ErrosPorCampo
  /**
   * Takes an updater rather than a finished form, so two changes made in one event, such as adding
   * an address and clearing the field, both survive.
   */
  mudar: (como: (form: FormularioDoCliente) => FormularioDoCliente) => void
  veDinheiro: boolean
  /** Vazio no que ainda não se cadastrou. */
  clienteId: string
  /** O cliente como fica ao salvar. */
  previsto: ClienteComContatos
}

/**
 * A sector that deals with money is locked for users without the money right, yet still shown.
 * Each change replaces one sector's entry and copies the others from the current form.
 */
export const QuemRecebeOQue = ({ form, erros, mudar, veDinheiro, clienteId, previsto }: PropsDaSecao) => (
  <SecaoDoFormulario
    id="contatos"
    titulo="Quem recebe o quê"
    descricao={`Para quem vão os e-mails que mandamos a este cliente, por setor. Cada setor aceita até ${MAXIMO_POR_SETOR} e-mails. O primeiro de quem recebe a fatura é o e-mail que vai na nota fiscal.`}
  >
    {SETORES_DO_CLIENTE.map(setor => (
      <EditorDoSetor
        key={setor.id}
        setor={setor}
        valor={form.contatos[setor.id]}
        travado={setor.dinheiro && !veDinheiro}
        mudar={valor => mudar(atual => ({ ...atual, contatos: { ...atual.contatos, [setor.id]: valor } }))}
        texto={form.porAdicionar[setor.id] ?? ''}
        erro={erros[idDoCampoDeEmail(setor.id)]}
        aoDigitar={texto => mudar(atual => ({ ...atual, porAdicionar: { ...atual.porAdicionar, [setor.id]: texto } }))}
      />
    ))}
    <ParaOndeVaiCadaEnvio clienteId={clienteId} cliente={previsto} />
  </SecaoDoFormulario>
)

interface PropsDoSetor {
  setor: SetorDoCliente
  /**
   * The sector's contacts and ticked notices travel together: every edit must pass on both, or the
   * missing half would be lost.
   */
  valor: SetorNoEditor
  /**
   * Locks names, removal and ticks, and hides the field for new addresses.
   */
  travado: boolean
  mudar: (valor: SetorNoEditor) => void
  /**
   * Pending address text for this sector, kept in the form apart from the contacts already added.
   */
  texto: string
  erro?: string | false | null
  aoDigitar: (texto: string) => void
}

function EditorDoSetor({ setor, valor, travado, mudar, texto, erro, aoDigitar }: PropsDoSetor) {
  const { contatos, avisos } = valor
  // The e-mail serves as the contact's identity, also as the list key and for removal, so it must
  // be unique within a sector. Only name and role are edited in place; changing an address means
  // removing it and adding another.
  const mudarContato = (email: string, mudanca: Partial<ContatoDoCliente>) =>
    mudar({ ...valor, contatos: contatos.map(c => (c.email === email ? { ...c, ...mudanca } : c)) })

  return (
    <CartaoDeLinha titulo={setor.nome} resumo={setor.descricao}>
      {travado && <NotaDoFormulario>Só muda quem cuida do financeiro.</NotaDoFormulario>}
      {contatos.length > 0 && (
        <ul className="flex flex-col gap-2">
          {contatos.map(contato => (
            <li
              key={contato.email}
              className="grid grid-cols-[minmax(0,1fr)_auto] items-center gap-x-2 gap-y-1.5 sm:grid-cols-[minmax(0,1.4fr)_minmax(0,1fr)_minmax(0,1fr)_auto]"
            >
              <span className="truncate text-sm" title={contato.email}>
                {contato.email}
              </span>
              {(['nome', 'cargo'] as const).map(campo => (
                <CampoTexto
                  key={campo}
                  aria-label={`${campo === 'nome' ? 'Nome' : 'Cargo'} de ${contato.email}`}
                  placeholder={campo === 'nome' ? 'Nome' : 'Cargo'}
                  autoComplete="off"
                  maxLength={80}
                  disabled={travado}
                  value={contato[campo] ?? ''}
                  aoMudar={texto => mudarContato(contato.email, { [campo]: texto })}
                  className="max-sm:col-span-full max-sm:row-start-auto"
                />
              ))}
              <BotaoIcone
                title={`Tirar ${contato.email}`}
                disabled={travado}
                className="max-sm:col-start-2 max-sm:row-start-1"
                onClick={() => mudar({ ...valor, contatos: contatos.filter(({ email }) => email !== contato.email) })}
              >
                <X aria-hidden size={16} />
              </BotaoIcone>
            </li>
          ))}
        </ul>
      )}
      {!travado && (
        <CampoDeEmails
          lista={setor.id}
          rotulo={`Novo e-mail em ${setor.nome}`}
          exemplo="nome@cliente.com.br"
          atuais={contatos.map(({ email }) => email)}
          maximo={MAXIMO_POR_SETOR}
          passouDoMaximo={`Cada setor aceita até ${MAXIMO_POR_SETOR} e-mails.`}
          texto={texto}
          erroDoFormulario={erro}
          aoDigitar={aoDigitar}
          aoAdicionar={emails => {
            // The field returns the full list of addresses, so contacts are rebuilt from it. With
            // A already named and B just added, A keeps its whole object, name and role included,
            // and B starts with only an e-mail. An address left out of the list would drop its
            // contact.
            mudar({ ...valor, contatos: emails.map(email => contatos.find(c => c.email === email) ?? { email }) })
            // Empties the field once its addresses have become contacts, so they don't linger as
            // pending text.
            aoDigitar('')
          }}
        />
      )}
      <fieldset disabled={travado}>
        <legend className="text-xs font-medium text-slate-600">Recebe</legend>
        <div className="flex flex-wrap gap-x-5">
          {enviosDoSetor(setor).map(({ id, nome }) => (
            <LinhaDeMarcar
              key={id}
              checked={avisos.includes(id)}
              disabled={travado}
              aoMudar={marcado =>
                mudar({ ...valor, avisos: marcado ? [...avisos, id] : avisos.filter(aviso => aviso !== id) })
              }
            >
              {nome}
            </LinhaDeMarcar>
          ))}
        </div>
      </fieldset>
    </CartaoDeLinha>
  )
}

type PropsDosEnvios = Pick<PropsDaSecao, 'clienteId'> & { cliente: ClienteComContatos }

/**
 * Previews each sending's recipients. Hooks must run on every render, so for an unsaved client the
 * collection is swapped for semColecao instead of skipping the call.
 */
function ParaOndeVaiCadaEnvio({ clienteId, cliente }: PropsDosEnvios) {
  // Quem saiu do cliente pode continuar escrito num contrato, que se corrige noutra tela.
  const { data: contratos } = useCollection(clienteId ? 'contratos' : semColecao, onde('clienteId', '==', clienteId))
  // Contracts that yield no readable address are dropped, so no contract line appears with an
  // empty list after its number.
  const dosContratos = contratos
    .map(({ numero, faturamento }) => ({ numero, emails: lerEmails(faturamento?.email).emails }))
    .filter(({ emails }) => emails.length > 0)
  // Resolved from the predicted client, not the stored one: ticking a notice above changes the
  // destination here before anything is saved.
  const destinos = ENVIOS_AO_CLIENTE.map(envio => ({ ...envio, destino: destinoDoEnvio(cliente, envio.id) }))
  // A quem ainda se cadastra não falta ninguém: os e-mails estão por escrever.
  const aDizer = clienteId ? destinos : destinos.filter(({ destino }) => destino.origem !== 'ninguem')
  // Reached with an empty list when a new client has no recipients yet; the whole block stays
  // hidden, including the invoice e-mail row. An existing client shows every sending, even those
  // nobody receives.
  if (!aDizer.length) return null
  return (
    <SubsecaoDoFormulario titulo="Para onde vai cada envio">
      <dl className="flex flex-col divide-y divide-slate-100 text-sm">
        {aDizer.map(({ id, nome, peloContrato, destino }) => (
          <div key={id} className="grid gap-x-4 py-2 sm:grid-cols-[11rem_minmax(0,1fr)]">
            <dt className="text-slate-600">{nome}</dt>
            <dd className="min-w-0 break-words">
              <Destino {...destino} />
              {peloContrato &&
                dosContratos.map(({ numero, emails }) => (
                  <p key={numero}>
                    <span className="text-slate-600">Contrato {numero}:</span> {emails.join(', ')}
                  </p>
                ))}
            </dd>
          </div>
        ))}
        <div className="grid gap-x-4 py-2 sm:grid-cols-[11rem_minmax(0,1fr)]">
          <dt className="text-slate-600">E-mail na nota fiscal e no papel da fatura</dt>
          <dd className="min-w-0 font-medium break-words">
            {cliente.email || 'Nenhum: a nota sai sem e-mail do tomador. Cadastre alguém em Financeiro.'}
          </dd>
        </div>
      </dl>
    </SubsecaoDoFormulario>
  )
}

/**
 * Turns one resolved destination into text: recipients grouped by sector, a note when the
 * registered e-mail is used as fallback, and the number cut by the per-sending limit. With
 * cortados at 1 the sentence is singular, at 3 plural, and at 0 it is left out.
 */
function Destino({ origem, porSetor, motivo, cortados }: DestinoDoEnvio) {
  // Returns early, since there are no recipients to list. A specific reason takes precedence over
  // the general hint to tick someone.
  if (origem === 'ninguem')
    return <span className="text-amber-800">{motivo || 'Ninguém recebe. Marque alguém num setor.'}</span>
  return (
    <>
      {porSetor.map(({ setor, emails }) => (
        <p key={setor}>
          <span className="text-slate-600">{nomeDoSetor(setor)}:</span> {emails.join(', ')}
        </p>
      ))}
      {origem === 'cadastro' && (
        <p className="text-xs text-slate-600">Ninguém marcado: vai para o e-mail do cadastro, como antes</p>
      )}
      {cortados > 0 && (
        <p className="text-amber-800">
          {cortados} {cortados === 1 ? 'e-mail fica' : 'e-mails ficam'} de fora: um envio vai para no máximo{' '}
          {MAXIMO_POR_ENVIO} pessoas.
        </p>
      )}
    </>
  )
}
