/*
 * Shows, post by post, the shifts counted and the amount measured, along with notices for when the
 * count or the price has fallen behind the contract or the clock entries. Amounts come from
 * cobertura and the shift lists from apuracao, joined by postoId. Edits return through mudar and
 * mudarPosto by position, so cobertura.postos has to keep the order of medicao.postos. The wording
 * of the notices depends on whether the measurement is open, closed, attested or invoiced.
 */
import { diaEMes } from '@/data/calendario/textos'
import { comInicialMaiuscula, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { BotaoRemover, CartaoDeLinha } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { avisoDasEntradasDepois } from '../entradasDepois'
import { APURE_DE_NOVO } from '../faturaDaMedicao'
import type { Medicao, TurnoMedido } from '../tipos'
import { CampoDeContagem } from './CampoDeContagem'
import type { PropsDaSecao } from './useEdicaoDaMedicao'

/**
 * Foldable list of shifts with their number in the title. An empty list renders nothing, so a post
 * without doubtful shifts gets no heading with a zero. With aberto the list starts unfolded, which
 * is how the shifts to check are put in front of the user.
 */
function Turnos({ turnos, titulo, aberto }: { turnos: readonly TurnoMedido[]; titulo: string; aberto?: boolean }) {
  if (!turnos.length) return null
  return (
    <details open={aberto} className="mt-2 text-sm">
      <summary className="cursor-pointer font-medium text-slate-700">
        {titulo} ({turnos.length})
      </summary>
      <ul className="mt-1 max-h-64 divide-y divide-slate-100 overflow-y-auto">
        {turnos.map(({ data, horario, escaladoId, escaladoNome, coberto, explicacao }) => (
          <li key={data + escaladoId} className="py-1.5">
            <div className="flex flex-wrap items-center justify-between gap-x-3">
              <span className="tabular-nums">
                {diaEMes(data)} {horario} · {escaladoNome}
              </span>
              <Selo tom={coberto ? 'ok' : 'grave'}>{coberto ? 'Coberto' : 'Descoberto'}</Selo>
            </div>
            {explicacao && <p className="text-xs text-slate-500">{explicacao}</p>}
          </li>
        ))}
      </ul>
    </details>
  )
}

/**
 * Ends a notice with what can still be done. An invoice or an attestation makes the text treat the
 * measurement as final and point to an additional billing or a credit note; with both, 'Faturada'
 * wins. With neither, the advice is to reopen. The leading space is needed because callers place
 * this straight after a full stop and JSX drops the line break between them.
 */
const comoAcertar = ({ faturaGeradaId, atesto }: Medicao): string =>
  faturaGeradaId || atesto?.atestadoEm
    ? ` ${faturaGeradaId ? 'Faturada' : 'Atestada'}, ela já não muda: acerte a diferença com um faturamento adicional ou uma nota de crédito.`
    : ' Para a acertar, reabra a medição.'

/**
 * One notice covers two situations, and its text and button are chosen separately. The text
 * prefers contratoMudou, while the button prefers contarDeNovo. When both hold, the user reads
 * what changed in the contract and is offered a new count, which also works from the current
 * contract.
 */
function AvisosDoContrato({ edicao }: PropsDaSecao) {
  const { medicao, aberta, contratoMudou, contarDeNovo, usarOContratoDeAgora, apurar, fazendo } = edicao
  // An invoiced measurement gets no notice here. contarDeNovo is false unless the measurement is
  // open, so for a closed one only contratoMudou can bring the notice up, and then comoAcertar
  // replaces the button.
  if (medicao.faturaGeradaId || !(contratoMudou || contarDeNovo)) return null
  // Without as const the variant would widen to string and lose its literal type. Both buttons
  // share the lock, so neither can start while another action runs.
  const doBotao = { variante: 'escritorio', disabled: !!fazendo } as const
  return (
    <Aviso
      acoes={
        aberta &&
        (contarDeNovo ? (
          <Botao {...doBotao} onClick={apurar}>
            Apurar de novo
          </Botao>
        ) : (
          <Botao {...doBotao} onClick={usarOContratoDeAgora}>
            Usar o valor do contrato
          </Botao>
        ))
      }
    >
      {contratoMudou ? `${comInicialMaiuscula(contratoMudou)}.` : APURE_DE_NOVO}
      {!aberta && comoAcertar(medicao)}
    </Aviso>
  )
}

/**
 * The index i from cobertura.postos is used directly on the draft: removing the card at i = 1 of
 * three keeps the first and third entries of medicao.postos. The covered-shifts field reads the
 * draft entry itself instead of the calculated row, while the other fields read the row from
 * cobertura.
 */
export function SecaoDosPostos({ edicao }: PropsDaSecao) {
  const { medicao, cobertura, aberta, apuracao, fazendo, foraDoContrato, mudar, mudarPosto } = edicao
  // Depends on the measurement alone, so it can also appear after closing. That is why its ending
  // varies: an open one is told to count again before closing, any other gets the advice from
  // comoAcertar.
  const entradasDepois = avisoDasEntradasDepois(medicao)
  // faltaAosPostos is held back while contratoMudou has something to say, so the two do not show
  // together. The ignored assignments are counted one by one in the title, but equal explanations
  // are merged through a Set: three assignments with two distinct explanations show (3) above two
  // lines.
  return (
    <SecaoDoFormulario
      id="postos"
      titulo="Postos"
      descricao="Os turnos que a escala previa, contra as entradas batidas no posto."
      acoes={
        aberta && (
          <Botao variante="secundario" disabled={!!fazendo || !medicao.postos.length} onClick={edicao.apurar}>
            {fazendo === 'apurar' ? 'Apurando…' : 'Apurar da escala e do ponto'}
          </Botao>
        )
      }
    >
      <div className="space-y-3">
        {!medicao.faturaGeradaId && foraDoContrato && <Aviso>{comInicialMaiuscula(foraDoContrato)}.</Aviso>}
        {edicao.postosPorMedir && (
          <Aviso
            acoes={
              <Botao
                variante="escritorio"
                disabled={!!fazendo}
                onClick={() => edicao.montar(medicao.contratoId, medicao.competencia)}
              >
                Montar de novo
              </Botao>
            }
          >
            {edicao.postosPorMedir}
          </Aviso>
        )}
        <AvisosDoContrato edicao={edicao} />
        {entradasDepois && (
          <Aviso>
            {comInicialMaiuscula(entradasDepois)}.
            {aberta ? ' Apure de novo antes de fechar a medição.' : comoAcertar(medicao)}
          </Aviso>
        )}
        {!edicao.contratoMudou && edicao.faltaAosPostos && <Aviso>{edicao.faltaAosPostos}</Aviso>}
        {!medicao.postos.length && <p className="text-sm text-slate-500">Escolha um contrato com postos ativos.</p>}
        {cobertura.postos.map((posto, i) => {
          // Shift lists exist only after a count made on this screen, because apuracao is not part
          // of the saved measurement; until then both lists are empty and render nothing. The
          // match is by postoId, not by index, since comparacao is a separate list from the count.
          // Five shifts, two of them with duvida, become an unfolded list of 2 and a folded one of
          // 3.
          const turnos = apuracao?.comparacao.find(({ postoId }) => postoId === posto.postoId)?.turnos ?? []
          return (
            <CartaoDeLinha
              key={posto.postoId}
              titulo={posto.nome}
              resumo={[posto.funcao, pluralizar(posto.quantidadeContratada, 'pessoa', 'pessoas')]
                .filter(Boolean)
                .join(' · ')}
              acoes={
                aberta && (
                  <BotaoRemover
                    rotulo="Tirar da medição"
                    onClick={() => mudar({ postos: medicao.postos.toSpliced(i, 1) })}
                  />
                )
              }
            >
              {aberta && (
                <GradeDoFormulario minimo="8rem" className="mb-3">
                  <CampoForm label="Valor no mês">
                    <CampoDinheiro
                      valueCents={posto.valorMensalCentavos}
                      aoMudar={valorMensalCentavos => mudarPosto(i, { valorMensalCentavos })}
                    />
                  </CampoForm>
                  <CampoDeContagem
                    rotulo="Turnos previstos"
                    valor={posto.turnosPrevistos}
                    aoMudar={turnosPrevistos => mudarPosto(i, { turnosPrevistos })}
                  />
                  <CampoDeContagem
                    rotulo="Turnos cobertos"
                    valor={medicao.postos[i]?.turnosCobertos}
                    aoMudar={turnosCobertos => mudarPosto(i, { turnosCobertos })}
                  />
                </GradeDoFormulario>
              )}
              <p className="flex flex-wrap justify-between gap-x-4 text-sm text-slate-600">
                {posto.explicacao}
                <strong className="text-slate-900 tabular-nums">{formatarCentavos(posto.medidoCentavos)}</strong>
              </p>
              <Turnos aberto titulo="Turnos para conferir" turnos={turnos.filter(({ duvida }) => duvida)} />
              <Turnos titulo="Turnos cobertos sem dúvida" turnos={turnos.filter(({ duvida }) => !duvida)} />
            </CartaoDeLinha>
          )
        })}
        {[...cobertura.pendencias, ...(apuracao?.avisos ?? [])].map(texto => (
          <Aviso key={texto}>{texto}</Aviso>
        ))}
        {!!apuracao?.ignoradas.length && (
          <details className="text-sm text-slate-600">
            <summary className="cursor-pointer font-medium">
              Lotações fora da conta ({apuracao.ignoradas.length})
            </summary>
            {[...new Set(apuracao.ignoradas.map(({ explicacao }) => explicacao))].map(texto => (
              <p key={texto} className="mt-1">
                {texto}
              </p>
            ))}
          </details>
        )}
      </div>
    </SecaoDoFormulario>
  )
}
