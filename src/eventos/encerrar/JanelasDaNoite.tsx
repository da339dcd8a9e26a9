/*
 * Provides the dialogs that close, reactivate, cancel or delete an event, or reopen its roster.
 * Each collects its text in local state and sends a `pedido` to the server function
 * `acaoDoEvento`. Reactivating, cancelling and reopening differ only in wording and action name,
 * so they share `AtoComMotivo`. Closing and deleting have their own forms, because what they show
 * depends on the presences given by `dados.numerosDe(evento)`. Deleting also asks the server
 * beforehand what else would be removed.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { recusa } from '@nuvem/comum/erros'
import { useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { useLeitura } from '@/data/leituras/useLeitura'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { useAuth } from '@/sessao/contexto'
import { classeDoErro } from '@/sessao/erros/classes'
import { temPapel } from '@/sessao/permissoes/ator'
import { nomeDoEvento } from '../agenda/alertas'
import type { PropsDoGesto } from '../agenda/gestos'
import { JanelaComPresencas } from '../noite/JanelaComPresencas'
import { semOReconhecimento } from '../semOReconhecimento'
import { impedimentoDeReativar, saiuOuVaiParaOBanco, semSaida } from './transicoes'

/**
 * The server module is mentioned only as a type, which is erased when compiled, so its code is not
 * pulled into the browser through this line. The call itself goes by the name in the string.
 */
const acaoDoEvento = noServidor<typeof import('./servidor/acaoDoEvento.funcao')>('acaoDoEvento')

const NOMES_A_VISTA = 6
/**
 * Starts with a comma because it is joined straight onto the sentence 'Ninguém bateu presença
 * nele' in the deletion dialog.
 */
const SEM_HISTORICO = ', então nada de histórico se perde'

const nomesDe = (pessoas: readonly { prestadorNome: string }[]) => pessoas.map(p => p.prestadorNome).join(' · ')

/**
 * Shows one of three notices: people with no exit, with a box to justify them; nobody checked in,
 * with the advice to cancel instead; or all exits settled.
 */
export function EncerrarEvento({ evento, dados, aoFechar }: PropsDoGesto) {
  const [motivo, setMotivo] = useState('')
  const [justificativa, setJustificativa] = useState('')
  const { ps } = dados.numerosDe(evento)
  const abertas = ps.filter(semSaida)
  // With no presences this is true as well, but the notice that uses it appears only when there is
  // at least one.
  const todasPeloRosto = !ps.some(semOReconhecimento)
  return (
    <JanelaComPresencas
      dados={dados}
      title={`Encerrar ${evento.localNome} de ${diaBr(evento.data)}?`}
      subtitulo="Depois disso os relatórios ficam fechados para faturamento e pagamento."
      aoFechar={aoFechar}
      principal={{
        rotulo: 'Encerrar evento',
        oQueSeFazia: 'encerrar o evento',
        // The justification box is shown only while someone lacks an exit. Otherwise
        // `justificativa` normally goes as an empty string.
        fazer: () => acaoDoEvento({ eventoId: evento.id, pedido: { acao: 'encerrar', motivo, justificativa } }),
      }}
    >
      <div className="flex flex-col gap-4">
        {abertas.length ? (
          <>
            <Aviso>
              <p>
                ⚠ {abertas.length} pessoa(s) SEM saída registrada: {nomesDe(abertas)}
              </p>
              <p>Justifique: elas ficam sinalizadas no relatório, e o pagamento espera até alguém decidir.</p>
            </Aviso>
            <CampoForm label="Justificativa das saídas não registradas" required>
              <CaixaDeTexto
                rows={2}
                maxLength={500}
                placeholder="Ex.: liberados pelo cliente antes do fim; saíram sem passar no tablet"
                value={justificativa}
                aoMudar={setJustificativa}
              />
            </CampoForm>
          </>
        ) : !ps.length ? (
          <Aviso>
            Ninguém fez o check-in neste evento: encerrado assim, não há quem pagar nem o que cobrar. Se ele não
            aconteceu, cancele-o.
          </Aviso>
        ) : (
          <Aviso gravidade="certo">
            ✓ Todas as saídas foram registradas{todasPeloRosto && ' pelo rosto'}. Pode encerrar com segurança.
          </Aviso>
        )}
        <CampoForm
          label="Motivo do encerramento"
          required
          hint="Fica registrado quem encerrou e quando. O tablet da casa mostra o encerramento e este motivo."
        >
          <CaixaDeTexto
            rows={2}
            maxLength={500}
            placeholder="Ex.: fim do show, equipe liberada pelo cliente"
            value={motivo}
            aoMudar={setMotivo}
          />
        </CampoForm>
      </div>
    </JanelaComPresencas>
  )
}

interface PropsDoAto extends PropsDoGesto {
  /**
   * Limited to the actions whose request here is just a reason. One that needs more data, such as
   * 'encerrar' with its justification, does not fit `AtoComMotivo`.
   */
  acao: 'reativar' | 'cancelar' | 'reabrirEscala'
  titulo: string
  explica: string
  /**
   * Allows an explicit `undefined`, so `CancelarEvento` can pass the result of a conditional even
   * under exact optional property types.
   */
  aviso?: string | undefined
  rotulo: string
  oQueSeFazia: string
}

/**
 * The shared form for acts that need nothing but a reason. The texts come from the caller, and
 * `acao` goes to the server unchanged.
 */
function AtoComMotivo({ evento, dados, aoFechar, acao, titulo, explica, aviso, rotulo, oQueSeFazia }: PropsDoAto) {
  const [motivo, setMotivo] = useState('')
  return (
    <JanelaComPresencas
      dados={dados}
      title={titulo}
      subtitulo={`${nomeDoEvento(evento)}, ${diaBr(evento.data)}`}
      aoFechar={aoFechar}
      sair="Voltar"
      principal={{
        rotulo,
        oQueSeFazia,
        fazer: () => acaoDoEvento({ eventoId: evento.id, pedido: { acao, motivo } }),
      }}
    >
      <div className="flex flex-col gap-4">
        <p className="text-sm text-slate-700">{explica}</p>
        {aviso && <Aviso>{aviso}</Aviso>}
        <CampoForm label="Motivo" required hint="Fica registrado no evento.">
          <CaixaDeTexto rows={2} maxLength={500} value={motivo} aoMudar={setMotivo} />
        </CampoForm>
      </div>
    </JanelaComPresencas>
  )
}

/**
 * A cancelled event that also has an impediment to being reactivated is described as returning to
 * closed, with its term and bill. In the other cases the text says check-ins work again and the
 * justified exits reopen.
 */
export const ReativarEvento = (props: PropsDoGesto) => (
  <AtoComMotivo
    {...props}
    acao="reativar"
    titulo="Reativar o evento?"
    explica={
      props.evento.status === 'Cancelado' && impedimentoDeReativar(props.evento)
        ? 'O cancelamento se desfaz: o evento volta encerrado, com o termo e a fatura que tinha.'
        : 'Check-ins e encerramento voltam a funcionar. As saídas que o encerramento justificou ficam em aberto outra vez.'
    }
    rotulo="Reativar"
    oQueSeFazia="reabrir o evento"
  />
)

export function CancelarEvento(props: PropsDoGesto) {
  // Leaves out those already paid or on their way to the bank, since cancelling does not take that
  // money back. With ten presences and three of them in a remittance, the warning counts seven;
  // with none left to count, no warning appears.
  const naoRecebem = props.dados.numerosDe(props.evento).ps.filter(p => !saiuOuVaiParaOBanco(p))
  return (
    <AtoComMotivo
      {...props}
      acao="cancelar"
      titulo="Cancelar o evento?"
      explica="Ele sai do faturamento, do pagamento e das estatísticas. As presenças e o histórico continuam guardados."
      aviso={
        naoRecebem.length
          ? `${naoRecebem.length} pessoa(s) já fizeram o check-in e ficam sem receber. Se a equipe deve receber, encerre o evento em vez de o cancelar.`
          : undefined
      }
      rotulo="Cancelar o evento"
      oQueSeFazia="cancelar o evento"
    />
  )
}

export const ReabrirEscala = (props: PropsDoGesto) => (
  <AtoComMotivo
    {...props}
    acao="reabrirEscala"
    titulo="Reabrir a escala"
    explica="Com a escala reaberta, o quiosque volta a aceitar check-in de quem ainda não entrou."
    rotulo="Reabrir a escala"
    oQueSeFazia="reabrir a escala"
  />
)

/**
 * Has two faces: a window that only explains why deletion is barred, or the real confirmation.
 * Which one appears depends on the presences, the actor's role and the server's answer.
 */
export function ExcluirEvento({ evento, dados, aoFechar }: PropsDoGesto) {
  const { ator } = useAuth()
  const [digitado, setDigitado] = useState('')
  // Part of the key of the reading below, so raising it asks the server again after a failure.
  const [vez, setVez] = useState(0)
  // The value has three meanings further down: `undefined` is not known yet, an empty string means
  // nothing else would go, and any other text describes what would also be removed.
  const { atual: lido } = useLeitura(`${evento.id} ${vez}`, () =>
    acaoDoEvento({ eventoId: evento.id, pedido: { acao: 'antesDeExcluir' } }),
  )
  const { ps } = dados.numerosDe(evento)
  const noBanco = ps.filter(saiuOuVaiParaOBanco).length
  // There are two ways to be held back: the event has presences and the actor is not 'Admin', or
  // the server refused the preliminary question. The second covers an event with no presences but
  // with other records of the night.
  const soAdmin = (!!ps.length && !temPapel(ator!, 'Admin')) || classeDoErro(lido?.erro) === 'permission-denied'

  // Money already at the bank comes first: even an administrator gets this window if a single
  // presence is paid or in a remittance. It offers no main action, just a way out.
  if (noBanco || soAdmin)
    return (
      <Janela
        open
        title={
          noBanco || !ps.length ? 'Este evento não pode ser excluído' : `Isto apaga ${ps.length} presença(s) junto`
        }
        aoFechar={aoFechar}
        footer={<BotaoCancelar>{noBanco ? 'Entendi' : 'Voltar'}</BotaoCancelar>}
      >
        {noBanco ? (
          <p className="text-sm text-slate-700">
            {noBanco} diária(s) já foram pagas ou estão numa remessa enviada ao banco, e dinheiro que saiu não se apaga.
            Cancele antes a remessa, em Financeiro dos Eventos → Remessas. Para tirar a noite das contas sem apagar
            nada, use CANCELAR.
          </p>
        ) : (
          <p className="text-sm text-slate-700">
            Só um <strong>administrador</strong> pode apagar evento com{' '}
            {ps.length ? 'presença registrada' : 'registros da noite'}.
          </p>
        )}
      </Janela>
    )

  // Case and outer spaces are ignored, so ' excluir ' is accepted. With no presences there is no
  // text box and nothing to type.
  const confirmado = !ps.length || digitado.trim().toUpperCase() === 'EXCLUIR'
  // With eight presences it is 2 and the text adds ' e mais 2'; with four it is -2, which the
  // `resto > 0` test hides.
  const resto = ps.length - NOMES_A_VISTA
  return (
    <JanelaComPresencas
      dados={dados}
      title={ps.length ? `Isto apaga ${ps.length} presença(s) junto` : 'Excluir o evento?'}
      aoFechar={aoFechar}
      sair="Voltar"
      principal={{
        rotulo: ps.length ? `Excluir evento e ${ps.length} presença(s)` : 'Excluir',
        oQueSeFazia: 'excluir o evento',
        fazer: async () => {
          if (!confirmado) throw recusa('Digite EXCLUIR para confirmar.')
          // Starts a new reading after a failed one. The next line still refuses this attempt when
          // no value is known, so the person tries again once the answer has arrived.
          if (lido?.erro) setVez(vez + 1)
          if (lido?.valor === undefined) throw recusa('Ainda não se sabe o que sairia com o evento. Tente de novo.')
          // Sends the number of presences the dialog was showing, which is the number the person
          // agreed to delete.
          return acaoDoEvento({ eventoId: evento.id, pedido: { acao: 'excluir', presencas: ps.length } })
        },
      }}
    >
      {ps.length ? (
        <div className="flex flex-col gap-3 text-sm text-slate-700">
          <p>
            {nomesDe(ps.slice(0, NOMES_A_VISTA))}
            {resto > 0 && ` e mais ${resto}`}
          </p>
          <Aviso gravidade="impede">
            As diárias somem do financeiro, das estatísticas e do extrato de cada um, e não há volta. Uma noite que
            aconteceu se cancela, não se exclui. Excluir é para limpar teste.
          </Aviso>
          {lido?.valor && <p>Saem também: {lido.valor}.</p>}
          <CampoForm label="Para confirmar, digite EXCLUIR">
            <CampoTexto placeholder="EXCLUIR" value={digitado} aoMudar={setDigitado} />
          </CampoForm>
        </div>
      ) : (
        <p className="text-sm text-slate-700">
          Excluir o evento de {evento.localNome} em {diaBr(evento.data)}? Ninguém bateu presença nele
          {lido?.valor ? `, mas com ele saem, sem volta: ${lido.valor}` : lido?.valor === '' && SEM_HISTORICO}.
        </p>
      )}
    </JanelaComPresencas>
  )
}
