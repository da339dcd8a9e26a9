/*
 * Manages the e-mail accounts notices leave from: connecting, changing a password, testing,
 * removing, and choosing which account serves each area. Connecting and password changes just fill
 * aConectar, which opens the dialog; the other actions write through gravar. The assignments shown
 * come from cfg.areas, read through one lookup that falls back to the main account.
 */
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { areasDeComunicacao } from '@/data/salas/aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { type IdDoProvedor, PROVEDORES, provedorDo } from '../provedores'
import { type Remetente, remetentePrincipal } from '../tipos'
import { atribuirArea } from './ajustesDaCentral'
import { removerRemetente, testarRemetente } from './conectarRemetente'
import { JanelaDoRemetente, type RemetenteAConectar } from './JanelaDoRemetente'
import { LinhaDoRemetente } from './LinhaDoRemetente'
import { CONTA_PRINCIPAL, rotuloDaPrincipal, rotuloDoRemetente } from './nomesDosRemetentes'
import type { CentralDeComunicacao } from './useConfigDaComunicacao'

/**
 * Works backwards from a stored host to the provider that uses it. The match is exact, and a host
 * no provider lists becomes 'outro'.
 */
const provedorDoServidor = (host: string): IdDoProvedor =>
  (Object.keys(PROVEDORES) as IdDoProvedor[]).find(id => PROVEDORES[id].servidor === host) ?? 'outro'

export function AbaDosRemetentes({ central }: { central: CentralDeComunicacao }) {
  const { cfg, email: principal, principalConectada, remetentes } = central
  // Null keeps the dialog closed. An object opens it: a blank id for a new sender, an existing id
  // to reconnect that account. The dialog is unmounted on closing, so its own state does not carry
  // over to the next opening.
  const [aConectar, setAConectar] = useState<RemetenteAConectar | null>(null)
  const { gravar, gravando } = useGravacao()
  // The fallback covers both an area never assigned and one that points to a sender since removed.
  // The selector therefore has a valid option to show in either case.
  const quemEnvia = (area: string) => remetentes.find(({ id }) => id === cfg.areas[area])?.id ?? remetentePrincipal
  // The reverse of quemEnvia, giving the names of the areas an account serves. Going through the
  // same lookup puts unassigned areas under the main account, so the account list and the
  // selectors below agree.
  const areasDe = (id: string) => areasDeComunicacao.filter(area => quemEnvia(area.id) === id).map(({ nome }) => nome)

  // Prefills the dialog from what is stored about the main account, which may be nothing at all on
  // a first connection.
  const conectarPrincipal = () => {
    const { host = '', porta, usuario = '', email = '', remetenteNome = '', responderPara = '' } = principal ?? {}
    // With no host stored yet, the form starts on 'google' and not on 'outro', which would ask for
    // server details.
    const provedor = host ? provedorDoServidor(host) : 'google'
    // Server and port matter only for 'outro'; for a listed provider this is false, and spreading
    // false adds no fields. A stored port 2525 becomes the text '2525', and a missing one becomes
    // blank instead of 'undefined'.
    const proprio = provedor === 'outro' && { servidor: host, porta: porta ? String(porta) : '' }
    // The user name is filled in only when it differs from the address, so the form shows it just
    // where it says something new.
    const dados = { provedor, nome: remetenteNome, email, responderPara, usuario: usuario === email ? '' : usuario }
    setAConectar({ id: remetentePrincipal, dados: { ...dados, ...proprio } })
  }
  // Reopens the dialog with the sender's current data and the same id, which marks it as a
  // reconnection. No password is among the data passed.
  const trocarSenha = ({ id, nome, email, provedor, responderPara = '' }: Remetente) =>
    setAConectar({ id, dados: { provedor: provedorDo(provedor), nome, email, responderPara } })

  // The confirmation is awaited before the removal request, so declining leaves the sender as it
  // was.
  const remover = (remetente: Remetente) =>
    gravar(async () => {
      const pode = await pedirConfirmacao({
        titulo: `Tirar ${remetente.email}?`,
        tom: 'perigo',
        mensagem: 'O que saía por este endereço passa a sair pelo da área ou pela conta principal.',
        confirmar: 'Tirar o remetente',
      })
      // Null instead of a message: nothing was removed, so nothing is announced.
      if (!pode) return null
      await removerRemetente(remetente.id)
      return 'Remetente tirado.'
    }, 'tirar o remetente')

  // The address in the message comes from the server's reply, since the client does not choose
  // where the test goes.
  const testar = (id: string) =>
    gravar(async () => {
      const { para } = await testarRemetente(id)
      return `Teste enviado para ${para}. Confira a caixa de entrada.`
    }, 'mandar o teste')

  const trocarArea = (area: string, remetenteId: string) =>
    gravar(async () => {
      // The main account is a choice in the selector but is saved as a blank assignment, which
      // quemEnvia reads back as the main account. Other senders are saved by id.
      await atribuirArea(area, remetenteId === remetentePrincipal ? '' : remetenteId)
      return 'Remetente da área gravado.'
    }, 'gravar')

  // The main account is drawn apart from the others: it can be tested only once connected and has
  // no remove button. The section that assigns areas appears when there is at least one extra
  // sender, since otherwise there is nothing to choose between. Its options keep the main account
  // first, with sorting turned off.
  return (
    <>
      <SecaoDaPagina>
        <CabecalhoDoCartao
          apoio="As contas de e-mail por onde saem os avisos. A senha fica no cofre do servidor e não volta a ser mostrada."
          acoes={
            <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setAConectar({ id: '' })}>
              Novo remetente
            </Botao>
          }
        >
          Contas de e-mail
        </CabecalhoDoCartao>
        <ul className="-my-3 divide-y divide-slate-200">
          <LinhaDoRemetente
            nome={principal?.remetenteNome ?? ''}
            email={principal?.email ?? ''}
            subtitulo={CONTA_PRINCIPAL}
            conectada={principalConectada}
            saude={cfg.saude[remetentePrincipal]}
            areas={areasDe(remetentePrincipal)}
            acoes={
              <>
                {principalConectada && (
                  <Botao variante="fantasma" disabled={gravando} onClick={() => testar(remetentePrincipal)}>
                    Testar
                  </Botao>
                )}
                <Botao variante="secundario" onClick={conectarPrincipal}>
                  {principalConectada ? 'Trocar senha' : 'Conectar'}
                </Botao>
              </>
            }
          />
          {remetentes.map(remetente => (
            <LinhaDoRemetente
              key={remetente.id}
              nome={remetente.nome}
              email={remetente.email}
              conectada
              saude={cfg.saude[remetente.id]}
              areas={areasDe(remetente.id)}
              acoes={
                <>
                  <Botao variante="fantasma" disabled={gravando} onClick={() => testar(remetente.id)}>
                    Testar
                  </Botao>
                  <Botao variante="secundario" onClick={() => trocarSenha(remetente)}>
                    Trocar senha
                  </Botao>
                  <Botao variante="fantasma" disabled={gravando} onClick={() => remover(remetente)}>
                    Tirar
                  </Botao>
                </>
              }
            />
          ))}
        </ul>
      </SecaoDaPagina>
      {remetentes.length > 0 && (
        <SecaoDaPagina>
          <CabecalhoDoCartao apoio="Se a conta da área falhar, o aviso sai pela principal.">
            Quem envia cada área
          </CabecalhoDoCartao>
          <GradeDoFormulario>
            {areasDeComunicacao.map(({ id, nome }) => (
              <CampoForm key={id} label={nome}>
                <Selecao
                  value={quemEnvia(id)}
                  ordenar={false}
                  disabled={gravando}
                  opcoes={[
                    { id: remetentePrincipal, nome: rotuloDaPrincipal(principal) },
                    ...remetentes.map(remetente => ({ id: remetente.id, nome: rotuloDoRemetente(remetente) })),
                  ]}
                  aoEscolher={remetenteId => void trocarArea(id, remetenteId)}
                />
              </CampoForm>
            ))}
          </GradeDoFormulario>
        </SecaoDaPagina>
      )}
      {aConectar && <JanelaDoRemetente remetente={aConectar} aoFechar={() => setAConectar(null)} />}
    </>
  )
}
