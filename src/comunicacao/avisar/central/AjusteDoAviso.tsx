/*
 * Edits one notice's overrides: which account sends it and who in the company receives it. Stored
 * values seed a draft, and saving sends just the parts that changed. Which fields appear depends
 * on the notice, on the person's reach and on whether the server has an account of its own.
 * Recipient addresses are kept as typed text and parsed on each render for validation, warnings
 * and saving.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useCollection } from '@/data/leituras/ganchos'
import { useLeitura } from '@/data/leituras/useLeitura'
import type { AvisoDoSistema } from '@/data/salas/aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useAuth } from '@/sessao/contexto'
import { administraAEmpresaToda } from '@/sessao/permissoes/alcance'
import { papeisDePessoas } from '@/sessao/permissoes/papeis'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { ehDeContaBloqueada, enderecosDe } from '../configDaComunicacao'
import { remetentePrincipal } from '../tipos'
import { erroDosEnderecos, gravarAjusteDoAviso } from './ajustesDaCentral'
import { rotuloDaPrincipal, rotuloDoRemetente } from './nomesDosRemetentes'
import type { CentralDeComunicacao } from './useConfigDaComunicacao'

/**
 * Asked of the server because the client has no other sight of whether it holds its own mail
 * account.
 */
const temContaDoSistema = noServidor<typeof import('../servidor/temContaDoSistema.funcao')>('temContaDoSistema')

/**
 * Requires ativo to be exactly true, so a profile without the field is not counted, and at least
 * one address that enderecosDe can extract. It feeds the head count beside each role.
 */
const temEmail = ({ ativo, email }: PerfilDeUsuario): boolean => ativo === true && enderecosDe(email).length > 0
const rotuloDoPapel = (papel: string): string => (papel === 'Admin' ? 'Administradores' : papel)

interface Props {
  aviso: AvisoDoSistema
  central: CentralDeComunicacao
  /** Quem envia a área deste aviso, como se lê. */
  daArea: string
}

/** De quem sai um aviso, e quem da empresa o recebe. */
export function AjusteDoAviso({ aviso, central, daArea }: Props) {
  const { ator } = useAuth()
  const { detalhes } = aviso
  // Quem está na lista recebe o aviso de todas as empresas.
  const destinos = administraAEmpresaToda(ator) && aviso.destinos
  // Undefined until an answer arrives. For a notice without provaOEndereco the key is null, and
  // the next line disregards the value anyway.
  const peloSistema = useLeitura(aviso.provaOEndereco ? aviso.id : null, () => temContaDoSistema({})).atual?.valor
  // Compares with false on purpose: an unanswered question counts as yes. The picker thus stays
  // hidden until the server states that it has no account, instead of appearing for a moment and
  // then going away.
  const soPeloSistema = !!aviso.provaOEndereco && peloSistema !== false
  // A notice that does not go by e-mail has no sending account to choose.
  const escolheQuemEnvia = aviso.canais.includes('email') && !soPeloSistema
  const guardado = central.cfg.avisos[aviso.id]
  const usuarios = useCollection('usuarios')
  const { gravar, gravando } = useGravacao()
  // The draft starts from what is stored, or blank when the notice has no override. Addresses
  // become one editable text: two stored entries a and b turn into "a, b".
  const { form, mudar, salvo, alterado, marcarSalvo } = useRascunho(() => ({
    remetenteId: guardado?.remetenteId ?? '',
    emails: (guardado?.destinatarios?.emails ?? []).join(', '),
    papeis: guardado?.destinatarios?.papeis ?? [],
  }))
  // The parsed list is what gets saved and checked for blocked accounts; the raw text is what the
  // change comparison uses.
  const emails = enderecosDe(form.emails)
  const erro = erroDosEnderecos(form.emails)
  // This feeds a hint and does not stop saving, unlike erro, which disables the button.
  const bloqueados = emails.filter(email => ehDeContaBloqueada(email, usuarios.data))
  // Picking the main account here differs from leaving the field blank: blank follows whatever the
  // area uses, while this names the account for this notice.
  const remetentes = [
    { id: remetentePrincipal, nome: rotuloDaPrincipal(central.email) },
    ...central.remetentes.map(remetente => ({ id: remetente.id, nome: rotuloDoRemetente(remetente) })),
  ]

  // The role lists are compared by reference, so an edit has to build a new array, as the
  // checkboxes do; changing the array in place would go unnoticed and be left out of the request.
  const salvar = () =>
    gravar(async () => {
      // Só o que mudou: o resto pode tê-lo ajustado outro administrador, com este painel aberto.
      const mudouQuemRecebe = form.emails !== salvo.emails || form.papeis !== salvo.papeis
      // Spreading false adds nothing, so an untouched part is absent from the request. Addresses
      // and roles share one object and travel together: editing only the addresses still sends the
      // current roles, since otherwise the object would arrive without them.
      await gravarAjusteDoAviso(aviso.id, {
        ...(form.remetenteId !== salvo.remetenteId && { remetenteId: form.remetenteId }),
        ...(mudouQuemRecebe && { destinatarios: { emails, papeis: form.papeis } }),
      })
      // Comes after the awaited write. If that throws, the draft keeps counting as changed and the
      // button stays available for another try.
      marcarSalvo()
      return 'Ajuste do aviso gravado.'
    }, 'gravar')

  // Disabling the fieldset freezes the native controls inside it during the save, so the draft
  // cannot drift from what was sent. The save button is left out when neither the sender nor the
  // recipients can be edited, while the link to the detailed settings depends on the notice alone.
  return (
    <fieldset disabled={gravando} className="flex min-w-0 flex-col gap-4">
      {soPeloSistema && (
        <NotaDoFormulario>
          Sai pela conta do sistema: na da empresa, outros leriam o que é só de quem recebe, ou o calariam.
        </NotaDoFormulario>
      )}
      {escolheQuemEnvia && (
        <CampoForm label="De quem sai este aviso">
          <Selecao
            value={form.remetenteId}
            ordenar={false}
            vazio={`O mesmo da área (${daArea})`}
            opcoes={remetentes}
            aoEscolher={remetenteId => mudar(atual => ({ ...atual, remetenteId }))}
          />
        </CampoForm>
      )}
      {destinos && (
        <>
          <CampoForm
            label="Quem recebe — e-mails (separe por vírgula)"
            error={erro}
            hint={bloqueados.map(email => `${email} já não recebe: a conta está bloqueada.`).join(' ')}
          >
            <CaixaDeTexto
              rows={2}
              placeholder="plantao@suaempresa.com.br, gerencia@suaempresa.com.br"
              value={form.emails}
              aoMudar={texto => mudar(atual => ({ ...atual, emails: texto }))}
            />
          </CampoForm>
          <GrupoForm label="…e/ou todo mundo destes papéis">
            <div className="grid gap-x-4 sm:grid-cols-2 lg:grid-cols-3">
              {papeisDePessoas.map(papel => (
                <LinhaDeMarcar
                  key={papel}
                  checked={form.papeis.includes(papel)}
                  aoMudar={marcado =>
                    mudar(atual => ({
                      ...atual,
                      papeis: marcado ? [...atual.papeis, papel] : atual.papeis.filter(outro => outro !== papel),
                    }))
                  }
                >
                  {`${rotuloDoPapel(papel)} (${usuarios.data.filter(quem => quem.role === papel && temEmail(quem)).length})`}
                </LinhaDeMarcar>
              ))}
            </div>
          </GrupoForm>
          <NotaDoFormulario>
            {`Deixe tudo vazio para usar a lista de sempre (${destinos.onde}). Escolhendo aqui, só esta lista recebe este aviso.`}
          </NotaDoFormulario>
        </>
      )}
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
        {(escolheQuemEnvia || destinos) && (
          <Botao disabled={gravando || !!erro || !alterado} onClick={salvar}>
            {gravando ? 'Gravando…' : 'Gravar'}
          </Botao>
        )}
        {detalhes && (
          <LinkDeRota to={`/app/${detalhes.tela}`}>{`Configurar detalhes em ${detalhes.rotulo}`}</LinkDeRota>
        )}
      </div>
    </fieldset>
  )
}
