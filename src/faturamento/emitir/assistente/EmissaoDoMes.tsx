/*
 * Renders a three-step dialog that issues a month's invoices, and swaps it for a result screen
 * once the run has produced its rows. The outer component calls the hook once and hands the object
 * it returns to whichever step is showing, so the month, ticks, due dates and options survive
 * going back and forth. The steps read that object and call its setters; the issuing itself starts
 * from the footer button of the last step. While a run is under way, its progress text disables
 * the footer buttons and takes the place of the last step's body.
 */
import { useState } from 'react'
import { CONECTAR_O_EMAIL } from '@/comunicacao/avisar/useTemEmailParaEnviar'
import { competenciaPorExtenso } from '@/data/calendario/textos'
import { emLista, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Valores } from '@/data/ui/pagina/Valores'
import { AntesDoInicio } from '../../central/aFaturar/AntesDoInicio'
import { LinhaDaPrevia, TriagemDaLinha } from '../../central/aFaturar/PreviaDoLote'
import { VencimentosPassados } from '../../central/aFaturar/VencimentosPassados'
import type { PropsComLeitura } from '../../central/MolduraDoAFaturar'
import type { LinhaDoPlano } from '../../central/planoDeEmissao'
import { ResultadoDoLote } from '../../central/ResultadoDoLote'
import { CampoDaCompetencia } from '../CampoDaCompetencia'
import { somaDoCampo } from '../totais'
import { type Assistente, useEmissaoDoMes } from './useEmissaoDoMes'

/**
 * The steps share one props shape, which lets the dialog render whichever is current through the
 * same JSX tag.
 */
type Props = PropsComLeitura & { assistente: Assistente }

/**
 * The counts come from the plan for the chosen month, so changing the field rebuilds the plan and
 * these numbers with it.
 */
function PassoDoMes({ assistente: { competencia, setCompetencia, previa }, central, leitura }: Props) {
  const { linhas, emitiveis, ficam } = previa
  // `ficam.eventos` already includes the nights without a signed term, so they are subtracted to
  // keep a night out of both rows: 5 nights with 2 unsigned show as 2 and 3. A row whose count is
  // zero is dropped below.
  const dosEventos: [string, number][] = [
    ['Noites de eventos sem o termo assinado', ficam.eventosSemTermo],
    ['Noites de eventos, a faturar no Financeiro dos Eventos', ficam.eventos - ficam.eventosSemTermo],
  ]
  // `hoje.slice(0, 7)` cuts the day off, so two YYYY-MM strings are compared and text order is
  // calendar order: on 2026-05-20 the months 2026-05 and 2026-06 warn, 2026-04 does not. The
  // warning does not block Continuar. With several batches running, the first one alone is
  // announced.
  return (
    <>
      <CampoForm label="Competência" hint="O mês em que o serviço foi prestado.">
        <CampoDaCompetencia id="mes-a-emitir" valor={competencia} aoMudar={setCompetencia} />
      </CampoForm>
      <Valores
        linhas={[
          ['Linhas a faturar', String(linhas.length)],
          ['Prontas para sair', String(emitiveis)],
          ['Em triagem', String(ficam.triagem)],
          ['Bloqueadas', String(ficam.bloqueadas)],
          ...dosEventos.flatMap(([rotulo, quantas]): [string, string][] =>
            quantas ? [[rotulo, String(quantas)]] : [],
          ),
        ]}
      />
      <AntesDoInicio central={central} leitura={leitura} competencia={competencia} />
      {competencia >= central.hoje.slice(0, 7) && (
        <Aviso>Este mês ainda não acabou: a fatura sairia antes do serviço.</Aviso>
      )}
      {leitura.controles.lotesRodando.slice(0, 1).map(({ id, porNome }) => (
        <Aviso key={id} gravidade="info">
          {porNome} começou uma emissão que ainda não terminou. Repetir não duplica.
        </Aviso>
      ))}
    </>
  )
}

/**
 * Lines that cannot be issued yet are listed too, but without a tick box. The whole hook object
 * goes to the triage dialog as `lote`, which is how `liberar` leaves this component.
 */
function PassoDasLinhas({ assistente, ...props }: Props) {
  // Holds the line object as it was at the click. Releasing a line rebuilds the plan with new
  // state, while this copy stays until the dialog closes and sets it back to null.
  const [emTriagem, setEmTriagem] = useState<LinhaDoPlano | null>(null)
  return (
    <>
      {/* As outras escolhem-no no fim; a que espera outra pessoa já não volta aqui. */}
      <VencimentosPassados
        linhas={assistente.previa.linhas.filter(linha => linha.emTriagem && !linha.liberada)}
        vencimentos={assistente.vencimentos}
        aoMudar={assistente.mudarVencimentos}
        central={props.central}
      />
      <ul className="divide-y divide-slate-200 overflow-hidden rounded-lg border border-slate-200">
        {assistente.previa.linhas.map(linha => (
          <LinhaDaPrevia key={linha.item.chave} linha={linha} aoConferir={() => setEmTriagem(linha)} {...props}>
            {linha.emitivel && (
              <LinhaDeMarcar
                checked={assistente.entra(linha.item.chave)}
                aoMudar={entra => assistente.escolher(linha.item.chave, entra)}
              >
                Emitir agora
              </LinhaDeMarcar>
            )}
          </LinhaDaPrevia>
        ))}
      </ul>
      <TriagemDaLinha linha={emTriagem} lote={assistente} aoFechar={() => setEmTriagem(null)} {...props} />
    </>
  )
}

/**
 * The boxes show the options already narrowed to what is possible, so a disabled one appears
 * unticked. Changing one writes both back from that narrowed pair.
 */
function PassoDaEmissao({ assistente, central }: Props) {
  const { previa, escolhidas, escolhas, setEscolhas, semNota, notasReais, andamento } = assistente
  // Returning here removes the options and due dates from the screen during a run, so they cannot
  // be changed halfway. An empty string means that nothing is running.
  if (andamento)
    return (
      <p role="status" className="py-10 text-center font-medium text-slate-700">
        {andamento}
      </p>
    )
  const itens = escolhidas.map(({ item }) => item)
  // The notice about companies without notes appears when notes are ticked, or when none of the
  // chosen lines can have one. If notes are possible but unticked it stays hidden, since it would
  // change nothing. Its ending follows the tick: with notes on, it adds that those invoices go out
  // without one.
  return (
    <>
      <Valores
        linhas={[
          ['Bruto', formatarCentavos(somaDoCampo(itens, 'brutoCentavos'))],
          ['Retenções', formatarCentavos(somaDoCampo(itens, 'retidoCentavos'))],
          ['Líquido', formatarCentavos(somaDoCampo(itens, 'liquidoCentavos')), true],
        ]}
      />
      <VencimentosPassados
        linhas={previa.linhas.filter(({ item }) => assistente.entra(item.chave))}
        vencimentos={assistente.vencimentos}
        aoMudar={assistente.mudarVencimentos}
        central={central}
      />
      <LinhaDeMarcar
        checked={escolhas.notas}
        disabled={!assistente.daParaEmitirNota}
        aoMudar={notas => setEscolhas({ ...escolhas, notas })}
        detalhe="Uma para cada fatura, pela empresa que a emite."
      >
        Emitir também as notas fiscais
      </LinhaDeMarcar>
      {semNota.length > 0 && (escolhas.notas || !assistente.daParaEmitirNota) && (
        <Aviso gravidade="info" acoes={<LinkDeRota to="/app/configuracao-fiscal">Configurar</LinkDeRota>}>
          {emLista(semNota.map(({ nome }) => nome))} ainda não{' '}
          {semNota.length === 1 ? 'emite notas por aqui' : 'emitem notas por aqui'}
          {escolhas.notas ? ': as faturas saem sem nota.' : '.'}
        </Aviso>
      )}
      <LinhaDeMarcar
        checked={escolhas.enviar}
        disabled={!assistente.daParaEnviar}
        aoMudar={enviar => setEscolhas({ ...escolhas, enviar })}
        detalhe="Por e-mail. Se a nota também for emitida, só depois de a prefeitura a autorizar."
      >
        Enviar as faturas aos clientes
      </LinhaDeMarcar>
      {!assistente.daParaEnviar && (
        <Aviso gravidade="info" acoes={<LinkDeRota to={CONECTAR_O_EMAIL}>Conectar o e-mail</LinkDeRota>}>
          A empresa ainda não tem um e-mail por onde mandar as faturas.
        </Aviso>
      )}
      {notasReais > 0 && (
        <Aviso>{pluralizar(notasReais, 'nota sai', 'notas saem')} em produção, com valor fiscal.</Aviso>
      )}
    </>
  )
}

/**
 * The position here is the value of `passo`, so reordering the entries reorders the wizard. The
 * subtitle counts one more than this list because the result screen is the last step: the first
 * reads "Passo 1 de 4".
 */
const PASSOS = [
  ['o mês', PassoDoMes],
  ['conferir as linhas', PassoDasLinhas],
  ['emitir', PassoDaEmissao],
] as const

export function EmissaoDoMes({ aoFechar, ...props }: PropsComLeitura & { aoFechar: () => void }) {
  const assistente = useEmissaoDoMes(props)
  const { competencia, previa, escolhidas, andamento, linhas } = assistente
  const [passo, setPasso] = useState(0)
  const titulo = `Emitir ${competenciaPorExtenso(competencia)}`
  // `linhas` is null until a run ends, so from then on the results replace the steps and there is
  // no button back to issue again. This return must stay below the hooks, because React needs the
  // same hooks called on each render.
  if (linhas)
    return (
      <ResultadoDoLote
        titulo={titulo}
        linhas={linhas.map(linha => ({ ...linha, titulo: linha.cliente }))}
        aoFechar={aoFechar}
      />
    )
  // The footer keeps the index between 0 and 2, which is what makes the `!` hold: the first step
  // has no Voltar and the last has no Continuar.
  const [nome, Passo] = PASSOS[passo]!
  // Continuar asks for different things by step: on the first, that the month has lines at all; on
  // the second, that at least one issuable line is still ticked.
  return (
    <Janela
      open
      size="lg"
      title={titulo}
      subtitulo={`Passo ${passo + 1} de ${PASSOS.length + 1}: ${nome}`}
      salvando={!!andamento}
      aoFechar={aoFechar}
      footer={
        <>
          {passo ? (
            <Botao variante="secundario" disabled={!!andamento} onClick={() => setPasso(passo - 1)}>
              Voltar
            </Botao>
          ) : (
            <BotaoCancelar disabled={!!andamento} />
          )}
          {Passo === PassoDaEmissao ? (
            <Botao disabled={!assistente.podeEmitir} onClick={assistente.emitir}>
              {andamento ? 'Emitindo…' : `Emitir ${pluralizar(escolhidas.length, 'fatura', 'faturas')}`}
            </Botao>
          ) : (
            <Botao disabled={!(passo ? escolhidas : previa.linhas).length} onClick={() => setPasso(passo + 1)}>
              Continuar
            </Botao>
          )}
        </>
      }
    >
      <div data-sem-aviso className="flex flex-col gap-3">
        <Passo assistente={assistente} {...props} />
      </div>
    </Janela>
  )
}
