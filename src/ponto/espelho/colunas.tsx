/*
 * Defines the columns of the month's timesheet table and the small cells they draw. In each column
 * the accessor hands over a plain value while render draws the cell, so numbers stay numbers under
 * their formatted text. The signature column is built by a function, because it needs a map of
 * sent documents that the row itself does not carry.
 */
import { linkDoEnvelope } from '@/assinaturas/envelope/situacao'
import { diaEMes, duracaoEmHoras } from '@/data/calendario/textos'
import { comPontos } from '@/data/texto/basico'
import { corDoTexto, Selo } from '@/data/ui/avisos/Selo'
import type { Coluna } from '@/data/ui/listas/DataTable'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { ComApoio, Quem } from '../conferir/celulas'
import { saldoEmHoras } from '../frequencia/textos'
import { grupoDaAssinatura, type LinhaDoAcompanhamento } from './envio/acompanhamento'
import type { LinhaDoEspelho } from './linhasDoEspelho'

/**
 * The two labels exclude each other and semRegistro wins: a person with no punch and no manual
 * entry gets only "sem registro". With neither flag set the result is false, which React draws as
 * nothing.
 */
function Etiqueta({ semRegistro, semBatida }: LinhaDoEspelho) {
  if (semRegistro)
    return (
      <Selo semPonto title="Nenhuma batida e nenhum lançamento à mão neste mês">
        sem registro
      </Selo>
    )
  return (
    semBatida && (
      <Selo semPonto tom="info" title="Sem batida de ponto: a frequência vem do que foi lançado à mão">
        sem batida
      </Selo>
    )
  )
}

/**
 * A month that cannot be worked out shows the reason in the tooltip instead of a balance, so
 * saldoMin is not read as a real figure.
 */
function Saldo({ freq, saldoMin }: LinhaDoEspelho) {
  if (!freq.apuravel)
    return (
      <Selo tom="atencao" title={freq.motivoNaoApuravel || 'O sistema não consegue apurar o mês desta pessoa.'}>
        sem apuração
      </Selo>
    )
  // The sign picks the colour: -30 minutes takes 'grave', 45 takes 'ok' and exactly 0 stays
  // 'neutro'.
  return (
    <b className={`font-semibold ${corDoTexto[saldoMin < 0 ? 'grave' : saldoMin > 0 ? 'ok' : 'neutro']}`}>
      {saldoEmHoras(saldoMin)}
    </b>
  )
}

/**
 * Limiting key to these two fields lets one string serve as column id and as the field to read
 * from the row.
 */
const horas = (key: 'trabalhadoMin' | 'esperadoMin', header: string): Coluna<LinhaDoEspelho> => ({
  key,
  header,
  sortable: true,
  align: 'right',
  // Raw minutes, not the formatted text: compared as text, ten hours would come before nine.
  accessor: linha => linha[key],
  render: linha => duracaoEmHoras(linha[key]),
})

export const COLUNAS_DO_ESPELHO: readonly Coluna<LinhaDoEspelho>[] = [
  {
    key: 'pessoa',
    header: 'Pessoa',
    sortable: true,
    cede: { peso: 1, minimoPx: 220 },
    accessor: ({ func }) => func.nome,
    render: linha => (
      <Quem
        nome={linha.func.nome}
        apoio={comPontos(
          linha.func.cargo || 'Sem cargo',
          linha.tipoJornada,
          linha.func.matricula && `mat. ${linha.func.matricula}`,
        )}
      >
        <Etiqueta {...linha} />
      </Quem>
    ),
  },
  {
    key: 'posto',
    header: 'Posto',
    sortable: true,
    cede: { peso: 2, minimoPx: 130 },
    accessor: ({ postoNome }) => postoNome,
    // A row without postoId has its postoNome painted in the attention colour. The badge counts
    // the other postings of the month, so a person with two more shows +2.
    render: ({ postoId, postoNome, outrasLotacoes, clienteNome }) => (
      <ComApoio apoio={clienteNome}>
        <span className={postoId ? undefined : corDoTexto.atencao}>{postoNome}</span>{' '}
        {outrasLotacoes > 0 && (
          <Selo
            semPonto
            title="Neste mês esteve em mais de um posto, e aqui só aparece um."
          >{`+${outrasLotacoes}`}</Selo>
        )}
      </ComApoio>
    ),
  },
  { key: 'dias', header: 'Dias', sortable: true, align: 'right', accessor: ({ diasTrabalhados }) => diasTrabalhados },
  horas('trabalhadoMin', 'Trabalhado'),
  horas('esperadoMin', 'Previsto'),
  {
    key: 'saldo',
    header: 'Saldo',
    sortable: true,
    align: 'right',
    // Null keeps a meaningless balance out of the column's values, matching the cell, which shows
    // no number in that case.
    accessor: ({ freq, saldoMin }) => (freq.apuravel ? saldoMin : null),
    render: linha => <Saldo {...linha} />,
  },
]

/**
 * The map is keyed by employee id and captured here, so the column has to be built again when the
 * map changes.
 */
export const colunaDaAssinatura = (porPessoa: ReadonlyMap<string, LinhaDoAcompanhamento>): Coluna<LinhaDoEspelho> => ({
  key: 'assinatura',
  header: 'Assinatura',
  sortable: true,
  // Undefined for whoever has no entry in the map, the same people the cell shows as "Não
  // enviado".
  accessor: ({ func }) => porPessoa.get(func.id)?.colaborador,
  render({ func }) {
    const enviado = porPessoa.get(func.id)
    if (!enviado) return <span className="text-slate-600">Não enviado</span>
    const { rotulo, tom } = grupoDaAssinatura(enviado)
    const { mudaram, envelopeId } = enviado
    return (
      <ComApoio apoio={mudaram.length > 0 && <span title={mudaram.map(diaEMes).join(', ')}>o ponto mudou depois</span>}>
        <LinkDeRota to={linkDoEnvelope(envelopeId)} title="Abrir o documento na assinatura eletrônica" className="">
          <Selo tom={tom}>{rotulo}</Selo>
        </LinkDeRota>
      </ComApoio>
    )
  },
})
