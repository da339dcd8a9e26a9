/*
 * Lets an Admin edit the approval limits kept under the `compras` parameters. The editor mounts
 * once the parameters have come from the database, so its draft starts from stored values and not
 * from defaults. Bands, specific rules, options and simulator all read that one draft, and the
 * first three send partial changes back to it. Saving checks the draft, asks for a reason, hands
 * draft and stored values to `gravarAlcadas`, and restarts the draft from what comes back.
 */
import { type ParametrosDaTela, useParametrosDP } from '@/cadastro/parametros'
import { agoraEmISO } from '@/data/calendario/fuso'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { BarraDeSalvar } from '@/data/ui/formulario/BarraDeSalvar'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { CabecalhoDoCartao, Cartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { temPapel } from '@/sessao/permissoes/ator'
import { type MudancaDasAlcadas, resumoDasAlcadas } from '../alcadas'
import { Faixas } from './campos'
import { gravarAlcadas } from './gravarAlcadas'
import { RegrasEspecificas } from './RegrasEspecificas'
import { type RascunhoDasAlcadas, rascunhoDasAlcadas, temProblema } from './rascunhoDasAlcadas'
import { Simulador } from './Simulador'

/**
 * Resolves to the typed reason, or to null when there is none to use; `gravarComMotivo` relies on
 * that null to stop. The text is 5 to 300 characters long and ends up as `motivo` in the history.
 */
const pedirMotivo = () =>
  pedirTexto({
    tom: 'atencao',
    titulo: 'Gravar as alçadas?',
    rotulo: 'Por que está mudando? (fica no histórico)',
    ajuda:
      'A mudança vale na hora, inclusive para as contas que já estão em aberto. O histórico desta tela guarda o seu nome, a data, o motivo e como a regra ficou.',
    placeholder: 'Ex.: nova faixa para obras da Beta; o Financeiro passa a aprovar até R$ 10 mil.',
    minimo: 5,
    maximo: 300,
    confirmar: 'Gravar',
  })

/**
 * Each box sends just its own key, so ticking one leaves the others alone. The middle one turns a
 * boolean into one of two stored words: ticked gives 'ja-aprovado', unticked gives 'pela-alcada'.
 */
const Opcoes = ({
  form,
  mudar,
}: {
  form: RascunhoDasAlcadas
  mudar: (mudanca: Partial<RascunhoDasAlcadas>) => void
}) => (
  <div className="flex flex-col gap-2">
    <LinhaDeMarcar
      checked={form.quemLancaNaoAprova}
      aoMudar={quemLancaNaoAprova => mudar({ quemLancaNaoAprova })}
      detalhe="Vale para quem lança uma conta, pede uma compra ou gasta no campo, mesmo sendo Admin."
    >
      Quem lança não aprova
    </LinhaDeMarcar>
    <LinhaDeMarcar
      checked={form.pagamentoDoBeneficio === 'ja-aprovado'}
      aoMudar={marcado => mudar({ pagamentoDoBeneficio: marcado ? 'ja-aprovado' : 'pela-alcada' })}
      detalhe="A conta dos próximos pedidos nasce aprovada por quem aprovou o pedido, sem passar pelas faixas."
    >
      Aprovar o pedido de benefício aprova também o pagamento
    </LinhaDeMarcar>
    <LinhaDeMarcar
      checked={form.adminPreparaEAprovaBeneficio}
      aoMudar={adminPreparaEAprovaBeneficio => mudar({ adminPreparaEAprovaBeneficio })}
      detalhe="Para a empresa em que uma pessoa só cuida dos benefícios."
    >
      O Admin pode aprovar o pedido de benefício que ele mesmo preparou
    </LinhaDeMarcar>
  </div>
)

/**
 * Shows the entries in stored order. That is newest first, because `alcadasAGravar` puts each new
 * change at the front.
 */
const Mudancas = ({ historico }: { historico: readonly MudancaDasAlcadas[] }) => (
  <Cartao>
    <CabecalhoDoCartao>Histórico das mudanças</CabecalhoDoCartao>
    <ul className="divide-y divide-slate-200 text-sm">
      {historico.map(({ em, porNome, motivo, resumo }) => (
        <li key={em} className="py-2 break-words first:pt-0 last:pb-0">
          <p className="font-medium text-slate-900">{motivo}</p>
          <p className="text-slate-700">{resumo}</p>
          <p className="text-xs text-slate-600">
            {porNome} · {dataHoraBrAs(em)}
          </p>
        </li>
      ))}
    </ul>
  </Cartao>
)

function Editor({ config: { compras }, salvar }: ParametrosDaTela) {
  const { ator } = useAuth()
  const notificar = useToast()
  const { gravar, gravando } = useGravacao()
  const rascunho = useRascunho(() => rascunhoDasAlcadas(compras))
  const { form } = rascunho
  // `rascunho.mudar` gets a whole form, so the partial change is laid over the current one.
  // Without the spread, `mudar({ alcadas })` would lose the specific rules and the options.
  const mudar = (mudanca: Partial<RascunhoDasAlcadas>) => rascunho.mudar({ ...form, ...mudanca })

  async function gravarComMotivo() {
    // Checked before the question, so nobody writes a reason for a draft that can't be stored.
    if (temProblema(form)) return notificar('Corrija as faixas e as regras marcadas antes de gravar.', 'error')
    const motivo = await pedirMotivo()
    if (motivo === null) return
    // `||` rather than `??`: an empty profile name also falls through to the e-mail, and an empty
    // e-mail to 'Admin', so the history line has some name to show.
    const porNome = ator?.perfil?.nome || ator?.email || 'Admin'
    // Built after the dialog closes, so `em` is the moment the reason was confirmed, not the
    // moment the button was pressed.
    const autoria = { em: agoraEmISO(), porNome, porUid: ator?.uid ?? '', motivo }
    await gravar(async () => {
      // `rascunho.salvo` is the draft as it was opened, while `compras` is the configuration held
      // now. `gravarAlcadas` needs both to tell this person's edits from a colleague's.
      const novas = await gravarAlcadas(salvar, { form, salvo: rascunho.salvo, guardadas: compras }, autoria)
      // Restarts from the returned limits, not from `form`: they may include a colleague's edits,
      // and their bands are sorted and rule names trimmed. Keeping `form` would leave the screen
      // behind what was stored.
      rascunho.recomecar(rascunhoDasAlcadas(novas))
      return 'Alçadas gravadas — já valem, inclusive para as contas em aberto.'
    }, 'gravar as alçadas')
  }

  return (
    <>
      <Cartao>
        <CabecalhoDoCartao apoio={resumoDasAlcadas(form)}>Faixas gerais</CabecalhoDoCartao>
        <Faixas faixas={form.alcadas} mudar={alcadas => mudar({ alcadas })} />
      </Cartao>
      <Cartao>
        <CabecalhoDoCartao apoio="Tomam o lugar das faixas gerais. Vale a regra com mais critérios; no empate, a de cima.">
          Regras específicas
        </CabecalhoDoCartao>
        <RegrasEspecificas regras={form.especificas} mudar={especificas => mudar({ especificas })} />
      </Cartao>
      <Cartao>
        <CabecalhoDoCartao>Quem pode aprovar o quê</CabecalhoDoCartao>
        <Opcoes form={form} mudar={mudar} />
      </Cartao>
      <Simulador politica={form} />
      {!!compras?.historico?.length && <Mudancas historico={compras.historico} />}
      <BarraDeSalvar
        rotulo="Gravar as alçadas"
        mudou={rascunho.alterado}
        salvando={gravando}
        podeGravar={!!ator && temPapel(ator, 'Admin')}
        aoSalvar={gravarComMotivo}
        aoDescartar={() => rascunho.recomecar(rascunhoDasAlcadas(compras))}
      />
    </>
  )
}

export function AlcadasPage() {
  const parametros = useParametrosDP()
  // The three conditions below are independent: an error can appear above an editor that is
  // already loaded, which keeps the draft on screen.
  return (
    <Pagina>
      <TituloDaPagina titulo="Alçadas de aprovação" subtitulo="Quem libera cada pagamento e cada compra, pelo valor." />
      {parametros.erro && <ErroComTentar mensagem={parametros.erro} />}
      {parametros.carregando && <Esqueleto linhas={3} altura="h-40" />}
      {parametros.carregadoDoBanco && <Editor {...parametros} />}
    </Pagina>
  )
}
