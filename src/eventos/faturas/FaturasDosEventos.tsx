/*
 * Shows the invoicing tab for events: money totals, actions to issue an invoice or adjust billing
 * data, the invoice table, and the windows those open. Invoices are read here, while events,
 * attendances and clients come from dados; memos combine the two into billable nights and nights
 * left out of their invoice. Three pieces of state decide which window is mounted, and one of
 * them, recebendo, is set from the table rows through useAcoesDaFatura. The billing window has to
 * wait until the billing data is read, because it fills its draft from it.
 */
import { Plus, Settings } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useHoje } from '@/data/calendario/useHoje'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { DataTable } from '@/data/ui/listas/DataTable'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { normalizarPeriodoDosEventos, type PeriodoDosEventos } from '../noite/periodo'
import type { DadosDosEventos } from '../noite/useDadosDosEventos'
import type { FaturaDeEvento } from '../tiposDaNoite'
import { colunasDasFaturas } from './colunasDasFaturas'
import { eventosFaturaveis, textoDoRecebidoEmParte, totaisDasFaturas } from './fatura'
import { noitesForaDaFatura } from './foraDaFatura'
import { JanelaDaCobranca } from './JanelaDaCobranca'
import { JanelaDaFatura } from './JanelaDaFatura'
import { JanelaDoRecebimento } from './JanelaDoRecebimento'
import { useAcoesDaFatura } from './useAcoesDaFatura'
import { useCobrancaDosEventos } from './useCobrancaDosEventos'

interface Props {
  dados: DadosDosEventos
  periodo: PeriodoDosEventos
}

export function FaturasDosEventos({ dados, periodo }: Props) {
  const { ator } = useAuth()
  const hoje = useHoje()
  const faturas = useCollection('eventos_faturas')
  const cobranca = useCobrancaDosEventos()
  // Holds the invoice as it was when its row action was used, so a later read of the collection
  // does not swap the object under the open window.
  const [recebendo, setRecebendo] = useState<FaturaDeEvento | null>(null)
  const { acoesDa, gravando } = useAcoesDaFatura(cobranca, dados.clientes, setRecebendo)
  const [emitindo, setEmitindo] = useState(false)
  const [ajustando, setAjustando] = useState(false)
  // With no ator the answer is no, so the two buttons stay hidden until there is a session.
  const pode = (acao: string) => !!ator && atorPode(ator, acao)

  const { eventos, presencasIdx, numerosDe } = dados
  const faturaveis = useMemo(() => {
    const limites = normalizarPeriodoDosEventos(periodo)
    // The Set asks about each house once, and nights without a clienteId share the id ''. Clients
    // a, a and null give ['a', ''].
    const casas = new Set(eventos.map(({ clienteId }) => clienteId ?? ''))
    return [...casas].flatMap(id => eventosFaturaveis(eventos, presencasIdx, faturas.data, id, limites))
  }, [eventos, presencasIdx, faturas.data, periodo])
  // periodo is not passed here, so changing the period does not recompute it.
  const foraDaFatura = useMemo(
    () => noitesForaDaFatura(eventos, numerosDe, faturas.data),
    [eventos, numerosDe, faturas.data],
  )
  // Receives all the invoices read, while faturaveis is already cut to the period, which is why
  // only the unbilled indicator speaks of one.
  const totais = totaisDasFaturas(faturas.data, faturaveis, hoje)
  const porCobrar = faturaveis.filter(({ jaFaturado }) => !jaFaturado).length
  // Newest first, comparing day and number as one string: '2026-05-02EV-1' is greater than
  // '2026-04-30EV-9', so May comes before April. toSorted returns a copy, leaving the array shared
  // with the other calculations untouched.
  const emOrdem = useMemo(
    () => faturas.data.toSorted((a, b) => (a.dataEmissao + a.numero < b.dataEmissao + b.numero ? 1 : -1)),
    [faturas.data],
  )

  const daCobranca = useGravacao()
  // Opening waits for cobranca.leitura; a window mounted earlier would start its draft from values
  // not read yet.
  const ajustar = useDepoisDeLer(cobranca.leitura, () => {
    setAjustando(true)
    return null
  })

  // Each window is mounted only while its state is set, so every opening starts with fresh fields
  // and, for issuing and receiving, a new key.
  return (
    <AguardarLeitura leitura={estadoDasLeituras(faturas)} oQue="as faturas">
      <div className="flex flex-col gap-4" aria-busy={gravando}>
        <Indicadores
          itens={[
            {
              rotulo: 'A vencer',
              valor: formatarCentavos(totais.aVencer),
              apoio: textoDoRecebidoEmParte(faturas.data, hoje, 'emitida'),
            },
            {
              rotulo: 'Vencido',
              valor: formatarCentavos(totais.vencido),
              apoio: textoDoRecebidoEmParte(faturas.data, hoje, 'vencida'),
              tom: totais.vencido ? 'grave' : 'neutro',
            },
            { rotulo: 'Recebido', valor: formatarCentavos(totais.recebido), tom: 'ok' },
            {
              rotulo: 'Por faturar no período',
              valor: formatarCentavos(totais.naoFaturado),
              apoio: `${porCobrar} ${porCobrar === 1 ? 'noite' : 'noites'}`,
              tom: totais.naoFaturado ? 'atencao' : 'neutro',
            },
          ]}
        />
        {pode('editar') && (
          <div className="flex flex-wrap gap-2">
            <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setEmitindo(true)}>
              Emitir fatura
            </Botao>
            <Botao
              variante="secundario"
              icone={<Settings aria-hidden size={16} />}
              disabled={daCobranca.gravando}
              onClick={() => daCobranca.gravar(ajustar, 'abrir os dados de cobrança')}
            >
              Dados de cobrança
            </Botao>
          </div>
        )}
        <DataTable
          noEndereco="faturas"
          columns={colunasDasFaturas(hoje, acoesDa, foraDaFatura)}
          data={emOrdem}
          getRowId={({ id }) => id}
          emptyMessage="Nenhuma fatura de evento ainda."
        />
        {emitindo && (
          <JanelaDaFatura
            dados={dados}
            faturas={faturas.data}
            cobranca={cobranca}
            aoFechar={() => setEmitindo(false)}
          />
        )}
        {recebendo && (
          <JanelaDoRecebimento fatura={recebendo} contas={cobranca.contas} aoFechar={() => setRecebendo(null)} />
        )}
        {ajustando && <JanelaDaCobranca cobranca={cobranca} aoFechar={() => setAjustando(false)} />}
      </div>
    </AguardarLeitura>
  )
}
