/*
 * Lists the accountants linked to the environment and lets whoever may act invite, resend, change
 * or end an access. The links come from the shared environment hook; the screen itself keeps just
 * which window is open and which invitation is being resent. The row buttons do not change data
 * directly: they call back to the screen, which either resends the invitation or opens the window
 * that deals with the link.
 */
import { UserPlus } from 'lucide-react'
import { useState } from 'react'
import { agoraEmMs } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useAgora } from '@/data/calendario/useAgora'
import { compararTexto } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { CascoDoPonto } from '@/data/ui/pagina/Pagina'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { ATIVAR_A_CENTRAL, useCentralDoAmbiente } from '../ativar/centralDoAmbiente'
import { ambiente } from '../ativar/textos'
import { Girando } from '../Girando'
import type { AcessoDoContador } from '../tipos'
import { convidar } from './chamadas'
import { conviteDoVinculo } from './convite'
import { JanelaDoConvite, JanelaEncerrarVinculo, JanelaMudarAcesso, type ModoDoConvite } from './JanelasDoVinculo'
import { PerfisDoContador } from './PerfisDoContador'
import { PERFIS } from './perfis'
import { situacaoDoVinculo } from './situacaoDoVinculo'
import { useJaEntrou } from './useJaEntrou'
import { conviteVenceu, nomeDoContador } from './vinculo'

/**
 * Changing or ending an access requires a link, while the invitation windows may open without one,
 * as for a new accountant. The union lets the compiler enforce this.
 */
type Aberta =
  { janela: ModoDoConvite; vinculo?: AcessoDoContador } | { janela: 'acesso' | 'encerrar'; vinculo: AcessoDoContador }

/**
 * Translates the tones of situacaoDoVinculo into those of the badge, so that function need not
 * know the component.
 */
const TONS = { bom: 'ok', neutro: 'neutro', atencao: 'atencao' } as const

/** Quem foi convidado de novo aparece uma vez só. */
const semOsSuperados = (vinculos: readonly AcessoDoContador[]): AcessoDoContador[] =>
  vinculos.filter(
    ({ situacao, email }) =>
      situacao !== 'REVOGADO' || !vinculos.some(outro => outro.email === email && outro.situacao !== 'REVOGADO'),
  )

const Apoio = ({ children }: { children: string }) => <span className="block text-xs text-slate-600">{children}</span>

export function ContadoresDoAmbiente() {
  const { orgId, marca, vinculos, semVinculos, empresas, podeAgir, motivoDeNaoAgir } = useCentralDoAmbiente()
  const agora = useAgora()
  const jaEntrou = useJaEntrou(vinculos)
  const notify = useToast()
  // Null means no window is open. The window is mounted only while this is filled, so its local
  // state starts afresh each time.
  const [aberta, setAberta] = useState<Aberta | null>(null)
  // Holds the id of the link being resent, or an empty string when there is none. One value for
  // the whole table, so a resend in progress blocks the resend buttons of the other rows too.
  const [reenviando, setReenviando] = useState('')

  // Resends with the terms of the existing invitation when conviteDoVinculo can rebuild them;
  // otherwise it opens the invitation window, where the person sets them.
  async function reenviar(vinculo: AcessoDoContador) {
    // Reads the clock at the click, not the time of the last render, because the remaining
    // validity depends on it.
    const convite = conviteDoVinculo(vinculo, agoraEmMs())
    // Se o acesso já teria acabado, quem reenvia diz até quando é o novo.
    if (!convite || convite.validade === 'padrao') return setAberta({ janela: 'de-novo', vinculo })
    setReenviando(vinculo.id)
    try {
      await convidar({ orgId, ...convite })
      notify(`Convite reenviado para ${convite.email}. O link anterior não vale mais.`, 'success')
    } catch (erro) {
      notify(mensagemDeErro(erro, 'reenviar o convite'), 'error')
    }
    // Reached after success and after failure alike, since the catch does not throw again. Without
    // it the resend buttons would stay disabled.
    setReenviando('')
  }

  // Placed after the hooks, whose order must not change between renders.
  if (semVinculos) return null

  const colunas: Coluna<AcessoDoContador>[] = [
    {
      key: 'contador',
      header: 'Contador',
      // The name heads the cell; the e-mail goes below it only when the link has a name.
      render: vinculo => (
        <>
          <span className="font-medium text-slate-900">{nomeDoContador(vinculo)}</span>
          {vinculo.nome && <Apoio>{vinculo.email}</Apoio>}
          {vinculo.crc && <Apoio>{`CRC ${vinculo.crc.numero} (${vinculo.crc.uf})`}</Apoio>}
        </>
      ),
    },
    {
      key: 'perfil',
      header: 'Perfil e empresas',
      // A company id not found in the list still appears, as "outra empresa", so the reader knows
      // that the access reaches further than the names shown.
      render: vinculo => (
        <>
          {PERFIS[vinculo.perfil].nome}
          <Apoio>
            {vinculo.empresas.map(id => empresas.find(e => e.id === id)?.nome ?? 'outra empresa').join(', ')}
          </Apoio>
        </>
      ),
    },
    {
      key: 'situacao',
      header: 'Situação',
      // The end date accompanies only the good tone. "Ainda não entrou" requires an explicit
      // false: while the answer for a link is undefined, nothing is claimed.
      render: vinculo => {
        const { texto, tom } = situacaoDoVinculo(vinculo, marca, agora)
        return (
          <>
            <Selo tom={TONS[tom]} quebra>
              {texto}
            </Selo>
            {tom === 'bom' && <Apoio>{vinculo.validoAte ? `Até ${diaBr(vinculo.validoAte)}` : 'Sem validade'}</Apoio>}
            {vinculo.situacao === 'ATIVO' && jaEntrou[vinculo.id] === false && <Apoio>Ainda não entrou</Apoio>}
          </>
        )
      },
    },
  ]
  // Kept apart from the other columns because it is added only for those who may act.
  const acoes: Coluna<AcessoDoContador> = {
    key: 'acoes',
    header: 'Ações',
    align: 'right',
    render: vinculo => (
      <AcoesDoVinculo vinculo={vinculo} agora={agora} reenviando={reenviando} reenviar={reenviar} abrir={setAberta} />
    ),
  }

  const fechar = () => setAberta(null)
  // The reason for not being able to act takes precedence over the other descriptions. Inviting
  // also requires marca.acesso, and without it the description becomes the link to activation. The
  // list is sorted safely in place because semOsSuperados returns a new array.
  return (
    <CascoDoPonto
      descricao={
        motivoDeNaoAgir ||
        (marca.acesso ? (
          'Cada contador vê só as empresas do convite.'
        ) : (
          <LinkDeRota to={ATIVAR_A_CENTRAL}>Ative a Central para convidar.</LinkDeRota>
        ))
      }
      acoes={
        podeAgir && (
          <Botao
            disabled={!marca.acesso}
            icone={<UserPlus aria-hidden size={16} />}
            onClick={() => setAberta({ janela: 'novo' })}
          >
            Convidar contador
          </Botao>
        )
      }
    >
      <DataTable
        columns={podeAgir ? [...colunas, acoes] : colunas}
        data={semOsSuperados(vinculos).sort((a, b) => compararTexto(nomeDoContador(a), nomeDoContador(b)))}
        getRowId={({ id }) => id}
        emptyMessage="Nenhum contador ainda. Comece pelo responsável."
      />
      <PerfisDoContador />
      {aberta && <JanelaAberta aberta={aberta} aoFechar={fechar} />}
    </CascoDoPonto>
  )
}

/**
 * Chooses the window by its name. The two tests narrow the type, so what reaches the last line is
 * an invitation mode, and there the link may be absent.
 */
function JanelaAberta({ aberta, aoFechar }: { aberta: Aberta; aoFechar: () => void }) {
  if (aberta.janela === 'acesso') return <JanelaMudarAcesso vinculo={aberta.vinculo} aoFechar={aoFechar} />
  if (aberta.janela === 'encerrar') return <JanelaEncerrarVinculo vinculo={aberta.vinculo} aoFechar={aoFechar} />
  return <JanelaDoConvite modo={aberta.janela} vinculo={aberta.vinculo} aoFechar={aoFechar} />
}

/**
 * The clock and the id being resent come from the table, so that the rows agree on the time and on
 * which resend is running.
 */
interface PropsDasAcoes {
  vinculo: AcessoDoContador
  agora: number
  /** O id do convite que está sendo reenviado. */
  reenviando: string
  reenviar: (vinculo: AcessoDoContador) => void
  abrir: (aberta: Aberta) => void
}

/**
 * Offers actions by situation. A pending link can be resent, changed or cancelled; an active one
 * changed or revoked; a revoked one invited again.
 */
function AcoesDoVinculo({ vinculo, agora, reenviando, reenviar, abrir }: PropsDasAcoes) {
  const { marca } = useCentralDoAmbiente()
  const { situacao } = vinculo
  // Depends on the wording of situacaoDoVinculo: if its text stopped starting with "Vencido", the
  // button would no longer offer renewal. The two must change together.
  const vencido = situacaoDoVinculo(vinculo, marca, agora).texto.startsWith('Vencido')
  // Builds the buttons that open a window for this row's link. They stay enabled unless the caller
  // says otherwise.
  const botao = (rotulo: string, janela: Aberta['janela'], disabled = false) => (
    <Botao variante="fantasma" disabled={disabled} onClick={() => abrir({ janela, vinculo })}>
      {rotulo}
    </Botao>
  )
  // Resending, changing an invitation and inviting again depend on marca.acesso. Cancelling and
  // revoking do not, so an access can still be ended while the Central is off. The spinner appears
  // only on the row whose id is being resent, though the resend buttons of the other rows are
  // disabled as well.
  return (
    <div className="flex flex-wrap justify-end gap-1">
      {situacao === 'PENDENTE' && (
        <Botao
          variante="fantasma"
          disabled={reenviando !== '' || !marca.acesso}
          title={marca.acesso ? undefined : 'Ligue a Central para reenviar'}
          icone={reenviando === vinculo.id && <Girando />}
          onClick={() => reenviar(vinculo)}
        >
          {conviteVenceu(vinculo, agora) ? 'Reenviar (venceu)' : 'Reenviar convite'}
        </Botao>
      )}
      {situacao === 'ATIVO' && botao(vencido ? 'Renovar ou mudar o acesso' : 'Mudar acesso', 'acesso')}
      {situacao === 'REVOGADO' && botao('Convidar de novo', 'de-novo', !marca.acesso)}
      {situacao === 'PENDENTE' && botao('Mudar o convite', 'mudar', !marca.acesso)}
      {situacao !== 'REVOGADO' &&
        botao(situacao === 'PENDENTE' ? ambiente.cancelarConvite : ambiente.revogar, 'encerrar')}
    </div>
  )
}
