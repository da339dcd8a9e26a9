/*
 * Shows the money received, due and overdue beside the result of each event night, and exports the
 * same figures as a printable document. Contract invoices and event invoices are cut to the
 * selected company and merged into one list of lines, from which the totals, the counts and the
 * visible list are derived. Nights come from a separate agenda reading with its own loading and
 * error state, so a failure there leaves the invoice column usable. Export waits for both.
 */
import { FileDown } from 'lucide-react'
import { useMemo, useState } from 'react'
import { agoraEmISO, diaNoFuso } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { passaNaEmpresa, recortarPorEmpresa } from '@/data/empresa/escopo'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { abrirPapel } from '@/data/papel/abrir'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { PeriodoDeOpcoes } from '@/data/ui/listas/PeriodoRapido'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, SecaoDaPagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { faturaDeEventoComoFatura } from '@/eventos/faturas/faturaDeEventoComoFatura'
import { contadosDuasVezes } from '@/eventos/livros/contadosDuasVezes'
import { numerosDoEvento } from '@/eventos/noite/contasDaNoite'
import { type NoiteDoPeriodo, totaisDoPeriodo } from '@/eventos/resumo/papelDoPeriodo'
import { useTitulosDoPeriodo } from '@/financeiro/periodo/useTitulosDoPeriodo'
import { useAgendaDeEventos } from '@/paineis/cartoes/eventos/useAgendaDeEventos'
import { useEmpresa } from '@/sessao/empresa'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { CartaoDaNoite } from './CartaoDaNoite'
import { ListaDoDinheiro } from './ListaDoDinheiro'
import { agruparPorCasa, conselhoDasNoites, dinheiroDasNoites, dinheiroDeCada } from './noites'
import { PizzaDoBi } from './PizzaDoBi'
import { papelDoBi } from './papelDoBi'
import {
  historicoDoRecebido,
  type LinhaAReceber,
  linhasAReceber,
  linhasDoModo,
  type ModoDoDinheiro,
  PERIODOS_DO_BI,
  periodoDoBi,
  periodoDoRecebido,
  primeiroMesDoHistorico,
  recebidoEmParte,
  totalDoModo,
} from './receber'

const MODOS: readonly ModoDoDinheiro[] = ['recebido', 'areceber', 'vencido']

/**
 * Compared as text, this sorts after any ISO date of an earlier year, so the range has no
 * practical end.
 */
const SEM_FIM = '9999'

export function BiExecutivoPage() {
  // Reduced to a day string, so the memos that depend on it are recomputed when the date turns and
  // not at each tick of the clock.
  const hoje = diaNoFuso(useAgora(60_000))
  const notify = useToast()
  const identidade = useIdentidadeVisual()
  const { empresaSelecionada: empresaId } = useEmpresa()
  const [tipo, mudarTipo] = useVistaDaTela('periodo', PERIODOS_DO_BI)
  const [modo, mudarModo] = useVistaDaTela('dinheiro', MODOS)
  // Id of the expanded night; an empty string means none is, and holding a single id keeps at most
  // one card open.
  const [abertaId, abrirNoite] = useState('')
  const periodo = useMemo(() => periodoDoBi(tipo, hoje), [tipo, hoje])

  // The range runs from the start of the history to the current month, whatever period is chosen.
  // Switching period therefore leaves these arguments unchanged, and the exported history has its
  // earlier months.
  const titulos = useTitulosDoPeriodo({
    de: primeiroMesDoHistorico(hoje),
    ate: hoje.slice(0, 7),
    abertos: true,
    soFaturas: true,
  })
  const contratos = useColecaoConferida('contratos')
  const clientes = useColecaoConferida('clientes')
  const dasCasas = useColecaoConferida('eventos_faturas')
  // Joins the four readings behind the invoice figures. The agenda is left out on purpose: joined
  // here, a failure in it would hide the whole page body.
  const leitura = estadoDasLeituras(titulos, contratos, clientes, dasCasas)
  // As noites por vir também valem dinheiro; num mês que passou, não.
  const agenda = useAgendaDeEventos(periodo.de, tipo === 'anterior' ? periodo.ate : SEM_FIM, { comDinheiro: true })
  const { foraDoAlcance, leitura: leituraDasNoites } = agenda
  // An agenda out of reach doesn't count as missing: the page then shows no nights, with neither
  // skeleton nor error, and export stays available.
  const faltamNoites = !foraDoAlcance && (leituraDasNoites.carregando || !!leituraDasNoites.erro)

  // The cut is made for its faturas alone, which is why despesas goes in empty.
  const { faturas } = useMemo(
    () => recortarPorEmpresa({ empresaId, faturas: titulos.faturas, despesas: [], contratos: contratos.data }),
    [empresaId, titulos.faturas, contratos.data],
  )
  // The conversion serves only to read the company id. The original records are kept, because
  // linhasAReceber takes event invoices in their own shape, apart from the others.
  const faturasDasCasas = useMemo(
    () => dasCasas.data.filter(fatura => passaNaEmpresa(faturaDeEventoComoFatura(fatura).empresaId, empresaId)),
    [dasCasas.data, empresaId],
  )
  // Base of the totals, the counts, the list and the exported history; a change to how lines are
  // built shows in all of them.
  const linhas = useMemo(() => linhasAReceber(faturas, faturasDasCasas, hoje), [faturas, faturasDasCasas, hoje])
  // Here both sources must share one shape, so the event invoices are converted before being
  // joined. Each returned text becomes a warning and also its React key, so the texts need to be
  // distinct.
  const repetidos = useMemo(
    () => contadosDuasVezes({ faturas: faturas.concat(faturasDasCasas.map(faturaDeEventoComoFatura)), despesas: [] }),
    [faturas, faturasDasCasas],
  )
  const emParte = recebidoEmParte(linhas, periodo)
  const nomes = useMemo(() => mapaPorId(clientes.data), [clientes.data])
  // Event lines take their name from the description, without the prefix: 'Eventos · Salão' gives
  // 'Salão'. The others go through the client map, and a missing id or an unknown client ends in
  // the fallback text.
  const nomeDoCliente = ({ origem, clienteId, descricao }: LinhaAReceber): string =>
    origem === 'evento'
      ? descricao.replace('Eventos · ', '')
      : (nomes.get(clienteId ?? '')?.nome ?? 'Cliente sem cadastro')

  // Cancelled nights leave before any sum is made, and the newest come first. The filter creates a
  // new array, so the sort doesn't reorder the agenda's own data.
  const todas = useMemo(
    () =>
      // Pela metade, uma noite teria custo e não teria receita.
      (foraDoAlcance || faltamNoites ? [] : agenda.eventos)
        .filter(({ status }) => status !== 'Cancelado')
        .sort((a, b) => (a.data < b.data ? 1 : -1))
        .map((evento): NoiteDoPeriodo => ({ evento, numeros: numerosDoEvento(evento, agenda.presencas) })),
    [foraDoAlcance, faltamNoites, agenda.eventos, agenda.presencas],
  )
  // Unless the previous period is chosen, todas also holds nights beyond the period's end. With an
  // end of '2026-03-31', a night on '2026-04-04' counts in the money breakdown but not in the
  // number of nights, the profit or the cards.
  const noites = todas.filter(({ evento }) => evento.data <= periodo.ate)
  const dinheiro = useMemo(() => dinheiroDasNoites(dinheiroDeCada(todas, dasCasas.data)), [todas, dasCasas.data])
  const casas = agruparPorCasa(
    noites.map(({ evento, numeros }) => ({
      localNome: evento.localNome,
      receita: numeros.receita,
      margem: numeros.margem,
    })),
  )
  const doPeriodo = totaisDoPeriodo(noites)
  // Looks at the event lines as a whole, not just those of the period, for one that is still open.
  const haFaturaAVencer = linhas.some(({ origem, situacao }) => origem === 'evento' && situacao === 'aberta')
  const conselho = conselhoDasNoites(dinheiro, periodo.rotulo, haFaturaAVencer)
  const total = (qual: ModoDoDinheiro) => totalDoModo(linhas, qual, periodo)
  // Covers the invoice readings alone; the nights are checked separately through faltamNoites.
  const pronto = !leitura.carregando && !leitura.erro

  // Reuses the totals and nights already on screen, so paper and page agree. The open invoices are
  // those of 'areceber' whichever list is being viewed, and each line gets its client's name here
  // because the line itself carries just an id or a description.
  function exportar() {
    const html = papelDoBi({
      marca: marcaDaIdentidade(identidade),
      periodoRotulo: periodo.rotulo,
      geradoEm: agoraEmISO(),
      dinheiro: {
        recebido: total('recebido'),
        emParte,
        aReceber: total('areceber'),
        vencido: total('vencido'),
        historico: historicoDoRecebido(linhas, hoje),
      },
      eventos: {
        qtd: noites.length,
        receita: doPeriodo.receita,
        custo: doPeriodo.custo,
        margem: doPeriodo.margem,
        porCasa: casas,
        noites: noites.map(({ evento, numeros }) => ({
          data: evento.data,
          nome: [evento.localNome, evento.nome].filter(Boolean).join(' · '),
          pessoas: numeros.ps.length,
          receita: numeros.receita,
          margem: numeros.margem,
        })),
      },
      abertas: linhasDoModo(linhas, 'areceber', periodo).map(linha => ({
        ...linha,
        clienteNome: nomeDoCliente(linha),
      })),
    })
    // A non-empty return is the message to show as an error; otherwise nothing more is done.
    const problema = abrirPapel(html, 'o BI')
    if (problema) notify(problema, 'error')
  }

  // Each indicator is also a switch: pressing it sets modo, which picks the lines listed below and
  // marks the indicator as active.
  const indicador = (qual: ModoDoDinheiro, rotulo: string, apoio: string) => ({
    rotulo,
    apoio,
    valor: formatarCentavos(total(qual)),
    ativo: modo === qual,
    aoClicar: () => mudarModo(qual),
  })
  // Counts with the same selection that feeds the list, so the number matches the rows shown once
  // that mode is chosen.
  const quantas = (qual: ModoDoDinheiro) => pluralizar(linhasDoModo(linhas, qual, periodo).length, 'fatura', 'faturas')
  // The indicators and both columns wait for pronto. In the nights column, the money section
  // depends on todas and the cards on noites, so future nights alone bring up the first without
  // the second. Pressing the open card clears abertaId and closes it.
  return (
    <Pagina>
      <TituloDaPagina
        subtitulo="O dinheiro que entrou, o que falta entrar e quanto sobrou de cada noite."
        acoes={
          <Botao
            variante="secundario"
            icone={<FileDown aria-hidden size={16} />}
            disabled={!pronto || faltamNoites}
            onClick={exportar}
          >
            Exportar
          </Botao>
        }
      />
      <PeriodoDeOpcoes valor={tipo} opcoes={PERIODOS_DO_BI} aoMudar={mudarTipo} />
      {leitura.erro && <Aviso gravidade="impede">{leitura.erro}</Aviso>}
      {leitura.carregando && <Esqueleto linhas={4} altura="h-16" />}
      {pronto && (
        <>
          {repetidos.map(aviso => (
            <Aviso key={aviso}>{aviso}</Aviso>
          ))}
          <Indicadores
            itens={[
              indicador('recebido', 'Recebido, com eventos', periodoDoRecebido(periodo.rotulo, emParte)),
              indicador('areceber', 'A receber', quantas('areceber')),
              { ...indicador('vencido', 'Vencido', quantas('vencido')), tom: total('vencido') ? 'grave' : 'neutro' },
            ]}
          />
          <div className="grid items-start gap-4 xl:grid-cols-2">
            <ListaDoDinheiro
              modo={modo}
              periodo={periodo}
              linhas={linhasDoModo(linhas, modo, periodo)}
              nomeDoCliente={nomeDoCliente}
            />
            <div className="flex min-w-0 flex-col gap-4">
              {faltamNoites &&
                (leituraDasNoites.erro ? (
                  <Aviso gravidade="impede">{agenda.motivo}</Aviso>
                ) : (
                  <Esqueleto linhas={3} altura="h-16" />
                ))}
              {todas.length > 0 && (
                <SecaoDaPagina className="flex flex-col gap-4">
                  <h3 className="text-sm font-semibold text-slate-900">O dinheiro das noites</h3>
                  <p className="text-sm text-slate-700">
                    {formatarCentavos(dinheiro.jaESeuCentavos)} já é seu
                    {dinheiro.agendado.centavos > 0 &&
                      `, e ${formatarCentavos(dinheiro.agendado.centavos)} estão agendados`}
                    .
                  </p>
                  {conselho && <Aviso gravidade="info">{conselho}</Aviso>}
                  <PizzaDoBi
                    titulo="Onde está"
                    entradas={[
                      { rotulo: 'Faturado', valor: dinheiro.faturado.centavos },
                      { rotulo: 'Entregue e assinado', valor: dinheiro.entregueAssinado.centavos },
                      { rotulo: 'Entregue, sem assinatura', valor: dinheiro.entregueSemAssinatura.centavos },
                      { rotulo: 'Agendado', valor: dinheiro.agendado.centavos },
                    ]}
                  />
                  <PizzaDoBi
                    titulo="Receita por casa"
                    entradas={casas.map(({ nome, receita }) => ({ rotulo: nome, valor: receita }))}
                  />
                </SecaoDaPagina>
              )}
              {noites.length > 0 && (
                <section>
                  <h3 className="mb-2 text-sm font-semibold text-slate-900">
                    {pluralizar(noites.length, 'noite', 'noites')} {periodo.rotulo} · lucro{' '}
                    {formatarCentavos(doPeriodo.margem)}
                  </h3>
                  <ul className="flex flex-col gap-2">
                    {noites.map(noite => (
                      <CartaoDaNoite
                        key={noite.evento.id}
                        noite={noite}
                        aberta={noite.evento.id === abertaId}
                        aoApertar={() => abrirNoite(noite.evento.id === abertaId ? '' : noite.evento.id)}
                      />
                    ))}
                  </ul>
                </section>
              )}
            </div>
          </div>
        </>
      )}
    </Pagina>
  )
}
