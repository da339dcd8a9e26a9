/*
 * Dialogs with which the coordination corrects the presences of one event: adding one by hand,
 * justifying a missing exit, annulling, aligning day rates with the slots and changing someone's
 * function. They derive their lists from evento and dados on each render and keep only the user's
 * choices in local state. Confirming sends one acaoDaPresenca request, told apart by acao, and a
 * missing choice throws recusa before the call. Amounts shown are previews: requests carry ids,
 * times, reasons and function names, not prices.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { recusa } from '@nuvem/comum/erros'
import { useState } from 'react'
import { agoraEmMs } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { emLista, primeiroNome } from '@/data/texto/basico'
import { justificativaValida } from '@/data/texto/justificativa'
import { Aviso, AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { useAuth } from '@/sessao/contexto'
import { nomeDoEvento } from '../agenda/alertas'
import type { PropsDoGesto } from '../agenda/gestos'
import {
  diariasForaDaVaga,
  diariasForaDaVagaJaPagas,
  podeAlinhar,
  resumoDoAlinhamento,
} from '../alinhar/alinharDiarias'
import { podeCorrigirValores } from '../encerrar/podeCorrigirValores'
import { semSaida } from '../encerrar/transicoes'
import { CampoDoMotivo } from '../lancar/CampoDoMotivo'
import { veredictoDeInclusaoForaDaHora } from '../lancar/foraDaHora'
import { formatarDinheiroDoEvento as dinheiro } from '../noite/contasDaNoite'
import { fimPrevistoDoEvento, horaDaApresentacao } from '../noite/horasDaNoite'
import { JanelaComPresencas } from '../noite/JanelaComPresencas'
import { temValorCorrigido } from '../pagamentoDaPresenca'
import { fraseDosSemValor } from '../pagar/elegibilidade'
import { opcoesDeFuncao, porqueNaoSeAnula, previaDaTrocaDeFuncao } from './correcoes'

/**
 * The import sits in a type position and is erased on compilation, so the requests below are
 * type-checked against the server function without pulling its code into the browser.
 */
const acaoDaPresenca = noServidor<typeof import('./servidor/acaoDaPresenca.funcao')>('acaoDaPresenca')

export function LancarPresenca({ evento, dados, aoFechar }: PropsDoGesto) {
  const { ator } = useAuth()
  const vieram = new Set(dados.numerosDe(evento).ps.map(p => p.prestadorId))
  // Offers those on the team who have no presence and were not replaced. With A present, B
  // replaced and C neither, only C is listed.
  const faltam = evento.escalados.filter(e => !vieram.has(e.prestadorId) && !e.substituidoPorNome)
  // Someone who stepped in for another and has no presence yet is preselected. This sets only the
  // initial state; later changes in faltam do not move the choice.
  const trocado = faltam.find(e => e.substituiuPrestadorId)
  const [prestadorId, setPrestadorId] = useState(trocado?.prestadorId ?? '')
  const [entrada, setEntrada] = useState('')
  const [saida, setSaida] = useState('')
  const [motivo, setMotivo] = useState('')
  // Recomputed on each render with the reason typed so far, so impedimento and frase follow the
  // text; the same frase serves the blocking window and the inline warning under the reason.
  const { impedimento, frase } = veredictoDeInclusaoForaDaHora({
    evento,
    agora: agoraEmMs(),
    quem: ator!,
    justificativa: motivo,
  })
  // Only these two impediments replace the form, because nothing typed in it could lift them; a
  // poor reason leaves it open. The return must stay below the useState calls: React needs the
  // same hooks on every render, and the impediment can change between renders.
  if (impedimento === 'sem-permissao' || impedimento === 'evento-cancelado')
    return (
      <Janela open title="Lançar presença" aoFechar={aoFechar} footer={<BotaoCancelar />}>
        <Aviso gravidade="impede">
          <p className="font-medium">Não dá para lançar</p>
          <p>{frase}</p>
        </Aviso>
      </Janela>
    )
  const chamada = horaDaApresentacao(evento)
  // An event without a planned end falls back to 0 and so counts as over. This picks only between
  // 'terminou' and 'termina', in a sentence shown when horaFim exists.
  const acabou = (fimPrevistoDoEvento(evento) ?? 0) < agoraEmMs()
  // Undefined while nobody is chosen, or once the chosen person leaves faltam because a presence
  // has arrived; the title then drops the name.
  const nome = faltam.find(e => e.prestadorId === prestadorId)?.nome
  return (
    <JanelaComPresencas
      dados={dados}
      title={nome ? `Lançar presença — ${nome}` : 'Lançar presença'}
      aoFechar={aoFechar}
      principal={{
        rotulo: 'Lançar presença',
        oQueSeFazia: 'lançar a presença',
        // Only the choice of person is checked before the call. The times and the reason go as
        // typed, and saida is '' when left blank, which means the presence stays open.
        async fazer() {
          if (!prestadorId) throw recusa('Escolha quem trabalhou.')
          return acaoDaPresenca({
            eventoId: evento.id,
            pedido: { acao: 'lancar', prestadorId, entrada, saida, motivo },
          })
        },
      }}
    >
      <div className="flex flex-col gap-4">
        <Aviso>
          <p className="font-medium">Esta presença não vem do rosto</p>
          <p>
            Ela entra em {nomeDoEvento(evento)} marcada como lançamento da coordenação, com o seu nome, e assim aparece
            no relatório da noite — nunca como batida da porta. Já conta para o pagamento e para a conta da casa.
          </p>
        </Aviso>
        <CampoForm
          label="Quem trabalhou"
          required
          hint={!faltam.length && 'Ninguém da equipe está sem presença. Quem mais trabalhou põe-se nela em “Editar”.'}
        >
          <Selecao
            value={prestadorId}
            opcoes={faltam.map(e => ({ id: e.prestadorId, nome: `${e.nome} — ${e.funcao}` }))}
            ordenar
            aoEscolher={setPrestadorId}
          />
        </CampoForm>
        <GradeDoFormulario minimo="9rem">
          <CampoForm label="Entrou às" required>
            <CampoHora value={entrada} aoMudar={setEntrada} />
          </CampoForm>
          <CampoForm label="Saiu às (opcional)">
            <CampoHora value={saida} aoMudar={setSaida} />
          </CampoForm>
        </GradeDoFormulario>
        <p className="text-sm text-slate-600">
          Horários da noite de {diaBr(evento.data)}
          {chamada && ` (a equipe se apresentou às ${chamada})`}. Hora depois da meia-noite conta como madrugada
          seguinte, igual ao resto do evento.
          {evento.horaFim && ` O evento ${acabou ? 'terminou' : 'termina'} às ${evento.horaFim}.`} Sem a saída, a
          presença fica aberta e o check-out sai pelo caminho de sempre.
        </p>
        <CampoDoMotivo
          rotulo="Por que está lançando à mão?"
          exemplo="Ex.: a casa pediu este vigilante para a semana; trabalhou sem passar no tablet"
          valor={motivo}
          aoMudar={setMotivo}
        />
        {motivo && !justificativaValida(motivo) && <AvisoEmLinha>{frase}</AvisoEmLinha>}
      </div>
    </JanelaComPresencas>
  )
}

/**
 * Closes a presence that has no exit on the strength of a reason alone: no exit time is asked for
 * here or sent.
 */
export function JustificarSaida({ evento, dados, aoFechar }: PropsDoGesto) {
  const abertas = dados.numerosDe(evento).ps.filter(semSaida)
  // With exactly one open presence there is nothing to choose, so it starts selected. With two or
  // more, or none, the choice starts empty and fazer refuses until someone is picked.
  const [presencaId, setPresencaId] = useState(abertas.length === 1 ? abertas[0]!.id : '')
  const [motivo, setMotivo] = useState('')
  return (
    <JanelaComPresencas
      dados={dados}
      title="Justificar uma saída"
      subtitulo={nomeDoEvento(evento)}
      aoFechar={aoFechar}
      principal={{
        rotulo: 'Registrar a saída',
        oQueSeFazia: 'registrar a saída',
        // The person is checked here, while the reason is sent as it stands, even when blank.
        async fazer() {
          if (!presencaId) throw recusa('Escolha de quem é a saída.')
          return acaoDaPresenca({ eventoId: evento.id, pedido: { acao: 'justificarSaida', presencaId, motivo } })
        },
      }}
    >
      <div className="flex flex-col gap-4">
        <CampoForm
          label="Quem saiu sem bater"
          required
          hint={!abertas.length && 'Ninguém está sem saída neste evento.'}
        >
          <Selecao
            value={presencaId}
            opcoes={abertas.map(p => ({ id: p.id, nome: `${p.prestadorNome} — ${p.funcao}` }))}
            ordenar
            aoEscolher={setPresencaId}
          />
        </CampoForm>
        <CampoForm label="Motivo" required hint="Destrava o pagamento, e fica sinalizado no relatório.">
          <CaixaDeTexto
            rows={2}
            maxLength={300}
            placeholder="Ex.: foi embora às 5h sem bater — primeiro evento"
            value={motivo}
            aoMudar={setMotivo}
          />
        </CampoForm>
      </div>
    </JanelaComPresencas>
  )
}

/**
 * How many already paid people are named in the alignment notice before the rest become a number:
 * with six paid, four names appear, followed by 'e mais 2'.
 */
const PAGAS_A_VISTA = 4

export function AnularPresenca({ evento, dados, aoFechar }: PropsDoGesto) {
  // porqueNaoSeAnula gives a reason against annulling, so the presences kept are those for which
  // it gives none. When the list is empty, the hint below changes to explain why nobody is
  // offered.
  const anulaveis = dados.numerosDe(evento).ps.filter(presenca => !porqueNaoSeAnula(presenca))
  const [presencaId, setPresencaId] = useState(anulaveis.length === 1 ? anulaveis[0]!.id : '')
  const [motivo, setMotivo] = useState('')
  // This verdict is about the event, while the filter above is about each presence. The two are
  // independent, so the notice can appear even with people in the list.
  const { pode, motivo: porque } = podeCorrigirValores(evento)
  return (
    <JanelaComPresencas
      dados={dados}
      title="Anular uma presença"
      subtitulo={nomeDoEvento(evento)}
      aoFechar={aoFechar}
      principal={{
        rotulo: 'Anular',
        oQueSeFazia: 'anular a presença',
        // The request names the presence by its own id, not by the person's, so it touches the
        // record picked in the list.
        async fazer() {
          if (!presencaId) throw recusa('Escolha de quem é a presença.')
          return acaoDaPresenca({ eventoId: evento.id, pedido: { acao: 'anular', presencaId, motivo } })
        },
      }}
    >
      <div className="flex flex-col gap-4">
        {!pode && <Aviso gravidade="impede">{porque}</Aviso>}
        <CampoForm
          label="Quem afinal não veio"
          required
          hint={
            anulaveis.length
              ? 'As lançadas à mão e as que entraram pelo CPF: pelo rosto, foi a própria pessoa.'
              : 'Nenhuma presença desta noite foi lançada à mão ou entrou pelo CPF, ou já foram pagas.'
          }
        >
          <Selecao
            value={presencaId}
            opcoes={anulaveis.map(p => ({ id: p.id, nome: `${p.prestadorNome} — ${p.funcao}` }))}
            ordenar
            aoEscolher={setPresencaId}
          />
        </CampoForm>
        <CampoForm label="Motivo" required hint="Ela sai do pagamento e da conta da casa; o motivo fica no histórico.">
          <CaixaDeTexto
            rows={2}
            maxLength={300}
            placeholder="Ex.: era outra pessoa"
            value={motivo}
            aoMudar={setMotivo}
          />
        </CampoForm>
      </div>
    </JanelaComPresencas>
  )
}

/**
 * Takes raw amounts and formats them itself, so callers must pass the numbers and not text already
 * run through dinheiro.
 */
const AntesEDepois = ({ rotulo, antes, depois }: { rotulo: string; antes: number; depois: number }) => (
  <p className="flex flex-wrap justify-between gap-x-3 text-sm tabular-nums">
    <span className="text-slate-600">{rotulo}</span>
    <span>
      {dinheiro(antes)} → <strong>{dinheiro(depois)}</strong>
    </span>
  </p>
)

/**
 * Shows what the alignment would do and asks the server to do it. People whose rate differs from
 * the slot fall into groups: ajustes will change, pagas were already paid or sent to the bank, and
 * corrigidas hold a value someone set by hand. The last two are listed so that their absence from
 * the adjustments is explained.
 */
export function AlinharDiarias({ evento, dados, aoFechar }: PropsDoGesto) {
  const { ps } = dados.numerosDe(evento)
  const { ajustes, custoAntes, custoDepois, lucroAntes, lucroDepois } = resumoDoAlinhamento(evento, ps)
  const pagas = diariasForaDaVagaJaPagas(evento, ps)
  // Starts from the rates that differ from the slot, so a hand-corrected value that happens to
  // equal the slot's is not mentioned.
  const corrigidas = diariasForaDaVaga(evento, ps).filter(({ presenca }) => temValorCorrigido(presenca))
  const semValor = fraseDosSemValor(ps)
  const { pode, motivo } = podeAlinhar(evento)
  return (
    <JanelaComPresencas
      dados={dados}
      title="Alinhar as diárias com as vagas"
      subtitulo={nomeDoEvento(evento)}
      aoFechar={aoFechar}
      principal={{
        rotulo: ajustes.length ? `Alinhar ${ajustes.length} diária(s)` : 'Fechar',
        oQueSeFazia: 'alinhar as diárias',
        // With nothing to adjust the button reads 'Fechar' and this resolves to '' without calling
        // the server. Otherwise the request carries only the event and the action; the list and
        // totals on screen are not sent.
        fazer: async () => (ajustes.length ? acaoDaPresenca({ eventoId: evento.id, pedido: { acao: 'alinhar' } }) : ''),
      }}
    >
      <div className="flex flex-col gap-3 text-sm text-slate-700">
        <p>
          A diária de cada um é gravada no check-in. O valor da vaga deste evento foi acertado depois, e os dois
          deixaram de bater. Alinhar copia o valor da vaga para quem trabalhou: ninguém digita preço, e o valor de antes
          fica na trilha.
        </p>
        {!pode && <Aviso gravidade="impede">{motivo}</Aviso>}
        {pagas.length > 0 && (
          <Aviso>
            {pagas.length} pessoa(s) já receberam ou já estão numa remessa enviada ao banco e <strong>não mudam</strong>
            :{' '}
            {pagas
              .slice(0, PAGAS_A_VISTA)
              .map(p => `${p.presenca.prestadorNome} (${dinheiro(p.de)}; a vaga diz ${dinheiro(p.para)})`)
              .join(' · ')}
            {pagas.length > PAGAS_A_VISTA && ` · e mais ${pagas.length - PAGAS_A_VISTA}`}. A diferença dessas se acerta
            por fora.
          </Aviso>
        )}
        {corrigidas.length > 0 && (
          <p>O valor que alguém corrigiu não muda: {emLista(corrigidas.map(um => um.presenca.prestadorNome))}.</p>
        )}
        {!ajustes.length && !corrigidas.length && (
          <p>Ninguém para alinhar{pagas.length > 0 && ': quem está fora da vaga já recebeu ou está numa remessa'}.</p>
        )}
        {semValor && <p>{semValor}</p>}
        <ul className="divide-y divide-slate-100 tabular-nums">
          {ajustes.map(({ presenca, de, para }) => (
            <li key={presenca.id} className="flex justify-between gap-3 py-1">
              <span className="min-w-0 truncate">{presenca.prestadorNome}</span>
              <span>
                <s className="text-slate-500">{dinheiro(de)}</s> {dinheiro(para)}
              </span>
            </li>
          ))}
        </ul>
        {ajustes.length > 0 && (
          <div>
            <AntesEDepois rotulo="custo da noite" antes={custoAntes} depois={custoDepois} />
            <AntesEDepois rotulo="lucro do evento" antes={lucroAntes} depois={lucroDepois} />
          </div>
        )}
      </div>
    </JanelaComPresencas>
  )
}

/**
 * Works in steps: picking a person yields the functions open to them, picking a function yields
 * the before-and-after preview, and confirming sends both choices. The price comes with the slot,
 * so changing the function is what changes the pay and the charge.
 */
export function CorrigirFuncao({ evento, dados, aoFechar }: PropsDoGesto) {
  const { ps } = dados.numerosDe(evento)
  const [presencaId, setPresencaId] = useState('')
  const [nova, setNova] = useState('')
  const [apagarVaga, setApagarVaga] = useState(false)
  // Looked up by id on each render, so it reflects the current data; it is undefined before a
  // choice, or if that presence has left the list.
  const presenca = ps.find(p => p.id === presencaId)
  const opcoes = presenca ? opcoesDeFuncao(evento, ps, presenca) : []
  // Stays null until both person and function are chosen, which keeps the preview box, and the
  // checkbox for deleting the emptied slot inside it, off the screen.
  const previa = presenca && nova ? previaDaTrocaDeFuncao(evento, ps, presenca, nova) : null
  // When pode is false the function buttons are disabled as well, so no new function can be picked
  // and the notice explains why.
  const { pode, motivo } = podeCorrigirValores(evento)
  return (
    <JanelaComPresencas
      dados={dados}
      title="Corrigir a função de alguém"
      subtitulo={nomeDoEvento(evento)}
      aoFechar={aoFechar}
      principal={{
        rotulo: 'Corrigir e cobrar',
        oQueSeFazia: 'corrigir a função',
        async fazer() {
          // Tests the presence found rather than its id, so an id that no longer matches anyone in
          // ps is refused too.
          if (!presenca || !nova) throw recusa('Escolha a pessoa e a função certa.')
          // The object is built apart from the call, so without 'as const' TypeScript would widen
          // acao to string and it would no longer select one request shape.
          const pedido = { acao: 'corrigirFuncao' as const, presencaId, funcao: nova, apagarVaga }
          return acaoDaPresenca({ eventoId: evento.id, pedido })
        },
      }}
    >
      <div className="flex flex-col gap-4 text-sm text-slate-700">
        {!pode && <Aviso gravidade="impede">{motivo}</Aviso>}
        <CampoForm label="Quem" required>
          <Selecao
            value={presencaId}
            opcoes={ps.map(p => ({ id: p.id, nome: `${p.prestadorNome} — ${p.funcao}` }))}
            ordenar
            buscar
            aoEscolher={id => {
              // The options depend on the person, so the function picked for the previous one is
              // cleared in the same step. Otherwise the preview and the request could pair the new
              // person with a function never offered to them.
              setPresencaId(id)
              setNova('')
            }}
          />
        </CampoForm>
        {presenca && (
          <p>
            {primeiroNome(presenca.prestadorNome)} entrou como {presenca.funcao} e recebeu{' '}
            {dinheiro(presenca.diariaCentavos)}. Qual é a função certa?{' '}
            <strong>
              O valor vem da vaga: é o mesmo dos colegas da função, e o que o cliente reconhece no contrato. Ninguém
              digita preço.
            </strong>
          </p>
        )}
        {presenca && !opcoes.length && (
          <p>
            Este evento não tem outra função com vaga. Acrescente a vaga certa no evento (com o valor) e volte aqui.
          </p>
        )}
        <div className="flex flex-col gap-2">
          {opcoes.map(o => (
            <button
              key={o.funcao}
              type="button"
              disabled={!pode}
              aria-pressed={nova === o.funcao}
              onClick={() => setNova(o.funcao)}
              className="rounded-lg border border-slate-200 px-3 py-2 text-left enabled:hover:bg-slate-50 disabled:opacity-50 aria-pressed:border-marca-500 aria-pressed:bg-marca-50"
            >
              <span className="block font-medium text-slate-900">
                {[o.funcao, o.rotulo].filter(Boolean).join(' · ')}
              </span>
              <span className="block tabular-nums">
                cobra {dinheiro(o.cobradoCentavos)}, paga {dinheiro(o.diariaCentavos)} · {o.ocupadas} de {o.vagas}{' '}
                vaga(s) ocupada(s)
              </span>
              {o.aviso && <span className="block text-amber-800">{o.aviso}</span>}
            </button>
          ))}
        </div>
        {presenca && previa && (
          <div className="rounded-lg border border-slate-200 p-3">
            <p className="font-medium text-slate-900">O que muda quando eu confirmar</p>
            <AntesEDepois
              rotulo={`${primeiroNome(presenca.prestadorNome)} recebe`}
              antes={previa.diariaAntes}
              depois={previa.diariaDepois}
            />
            <AntesEDepois
              rotulo="O cliente é cobrado por ela:"
              antes={previa.cobradoAntes}
              depois={previa.cobradoDepois}
            />
            <AntesEDepois
              rotulo="Total do evento no termo:"
              antes={previa.receitaAntes}
              depois={previa.receitaDepois}
            />
            {previa.vagaQueFicaVazia && (
              <LinhaDeMarcar checked={apagarVaga} aoMudar={setApagarVaga}>
                Apagar também a vaga de {previa.vagaQueFicaVazia.funcao}, que fica vazia — ela foi criada só para
                encaixar essa pessoa e, se ficar, o evento vai mostrar “1 vaga sem escalar” para sempre.
              </LinhaDeMarcar>
            )}
          </div>
        )}
      </div>
    </JanelaComPresencas>
  )
}
