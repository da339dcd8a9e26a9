/*
 * Reports swaps between two people and days moved for one person. Two queries bring the swaps by
 * either of their days, and trocasEDiasTrocados combines them with the lotações to separate moved
 * days from those a swap explains. The filters for post and person come after that step, and their
 * result feeds tables, highlights and paper.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { Selo } from '@/data/ui/avisos/Selo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { papelTrocasDeFolga } from '../papeis/papelTrocasDeFolga'
import { destaquesDasTrocas, diasDaTroca, emData, explicarTroca, lancouJaValendo, oQueMudou } from '../textos'
import { type DiaTrocado, type LinhaDeTroca, trocasEDiasTrocados } from '../trocasEDiasTrocados'
import { type PropsDaVista, Relatorio, Secao } from './Relatorio'

/**
 * Authorship is put together from optional parts, with absent ones dropped before joining. When
 * the launcher also authorised, no second name or date is repeated.
 */
function DetalhesDaTroca({ troca }: { troca: LinhaDeTroca }) {
  const { liberadaPor, desfeitaPor } = troca
  const autoria = [
    `Lançada por ${troca.lancadaPor}${emData(troca.lancadaEm)}`,
    lancouJaValendo(troca)
      ? 'autorizada por quem lançou (já valendo)'
      : `autorizada por ${troca.autorizadaPor}${emData(troca.autorizadaEm)}`,
    liberadaPor && `trava liberada por ${liberadaPor.nome}: ${liberadaPor.motivo}`,
  ]
  return (
    <ComApoio
      apoio={[
        `${troca.tipoRotulo} · ${explicarTroca(troca)}`,
        `Motivo: ${troca.motivo || 'não informado'}`,
        autoria.filter(Boolean).join(' · '),
        desfeitaPor && `Desfeita por ${desfeitaPor.nome}${emData(desfeitaPor.em)} · ${desfeitaPor.motivo}`,
      ]}
    >
      <span className="font-medium whitespace-normal">
        {diasDaTroca(troca)} · {troca.aNome} → {troca.bNome} · {troca.postoNome}
      </span>
    </ComApoio>
  )
}

const DAS_TROCAS: Coluna<LinhaDeTroca>[] = [
  { key: 'troca', header: 'Troca', render: troca => <DetalhesDaTroca troca={troca} /> },
  {
    key: 'estado',
    header: 'Situação',
    // A swap in force takes precedence over its state; otherwise a pending request draws attention
    // and other states stay neutral.
    render: t => <Selo tom={t.vale ? 'ok' : t.estado === 'pedida' ? 'atencao' : 'neutro'}>{t.estadoRotulo}</Selo>,
  },
]

const DOS_DIAS: Coluna<DiaTrocado>[] = [
  { key: 'dia', header: 'Dia', accessor: dia => diaBr(dia.data) },
  { key: 'pessoa', header: 'Pessoa', accessor: dia => dia.nome },
  { key: 'posto', header: 'Posto', accessor: dia => dia.postoNome },
  {
    key: 'mudanca',
    header: 'O que mudou',
    // The author is added just when the moment of the change is known. em must be a string even
    // when there is none, since joining undefined would print that word.
    accessor: dia => oQueMudou(dia) + (dia.em && ` · por ${dia.porNome}${emData(dia.em)}`),
  },
]

export function TrocasDeFolga(vista: PropsDaVista) {
  const { periodo, recorte } = vista
  const { escalas, postos, pessoas, passaPosto, escolha } = recorte
  // Both ends are inclusive. The fields hold plain days, so the period is used as it is, without
  // conversion to instants.
  const noPeriodo = (campo: string) => [onde(campo, '>=', periodo.de), onde(campo, '<=', periodo.ate)]
  // A permuta with both days inside the period satisfies this query and the next, so the joined
  // list can hold the same id twice.
  const deIda = useCollection('escalas_trocas', ...noPeriodo('aDia'))
  // A permuta de fora do período ainda explica o dia que devolve dentro dele.
  const deVolta = useCollection('escalas_trocas', ...noPeriodo('bDia'))
  const { trocas, dias } = useMemo(() => {
    // All the swaps read go in before any filter. A permuta on 1 April that returns 31 March
    // explains that day; dropping it earlier would list the 31st as a day moved without a
    // colleague.
    const tudo = trocasEDiasTrocados({
      periodo,
      escalas,
      trocas: [...deIda.data, ...deVolta.data],
      nomeDoPosto: id => postos.get(id)?.nome,
      nomeDaPessoa: id => pessoas.get(id)?.nome,
    })
    // A row without posts is still tested once, with a blank id, because some on an empty list
    // would be false and discard it. The blank added to the people lets rows through when no
    // person is chosen; otherwise the choice must be one of those involved, so a swap is found by
    // either side.
    const passa = (dia: Dia, postoIds: string[], ...quem: string[]) =>
      (postoIds.length ? postoIds : ['']).some(id => passaPosto(id, dia)) && [...quem, ''].includes(escolha.pessoa)
    // The post is judged on the row's own day: a swap by its first day, a moved day by its date.
    // This respects people who changed post during the period.
    return {
      trocas: tudo.trocas.filter(({ aDia, postoIds, aId, bId }) => passa(aDia, postoIds, aId, bId)),
      dias: tudo.dias.filter(({ data, postoId, funcionarioId }) => passa(data, [postoId], funcionarioId)),
    }
  }, [periodo, escalas, deIda.data, deVolta.data, postos, pessoas, passaPosto, escolha.pessoa])
  return (
    <Relatorio
      {...vista}
      leituras={[deIda, deVolta]}
      destaques={destaquesDasTrocas(trocas, dias)}
      papel={pedido => papelTrocasDeFolga({ ...pedido, trocas, dias })}
    >
      <Secao
        titulo="Trocas entre duas pessoas"
        apoio="Pelo dia da troca. Quem lançou, o motivo e, quando houve, quem liberou a trava ou desfez."
      >
        <DataTable
          columns={DAS_TROCAS}
          data={trocas}
          getRowId={troca => troca.id}
          emptyMessage="Nenhuma troca entre duas pessoas neste período"
        />
      </Secao>
      <Secao
        titulo="Dias trocados de uma pessoa"
        apoio="A folga de uma pessoa mudada para outro dia, sem troca com colega."
      >
        <DataTable
          columns={DOS_DIAS}
          data={dias}
          getRowId={({ escalaId, data }) => escalaId + data}
          emptyMessage="Nenhum dia trocado neste período"
        />
      </Secao>
    </Relatorio>
  )
}
