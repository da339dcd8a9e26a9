/*
 * Shows one day of a cash box: a date picker with shortcut buttons, a line with opening, inflow,
 * outflow and closing, and the table of that day's movements. The figures come from
 * resumoDoDiaDoCaixa, which receives the whole state plus the day. The chosen day belongs to the
 * caller, so picking one only calls aoMudar.
 */
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { comSinal, formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { resumoDoDiaDoCaixa } from './estadoDoCaixa'
import { type EstadoDoCaixa, type LinhaDoCaixa, ROTULOS_DO_CAIXA } from './tipos'

const DIAS_A_MAO = 5

/**
 * The order of the tests decides the badge: a pending row never reaches the approval test, and a
 * replaced one shows Substituída even if it has an approver.
 */
function situacao({ pendente, substituida, aprovadoPor }: LinhaDoCaixa) {
  if (pendente) return <Selo tom="atencao">Espera aprovação</Selo>
  if (substituida) return <Selo>Substituída</Selo>
  return aprovadoPor ? (
    <Selo tom="ok">Aprovada por {aprovadoPor}</Selo>
  ) : (
    <Selo tom="ok" discreto>
      No saldo
    </Selo>
  )
}

const COLUNAS: Coluna<LinhaDoCaixa>[] = [
  {
    key: 'movimento',
    header: 'Movimento',
    render: ({ movimento, aviso }) => (
      <ComApoio apoio={[movimento.motivo, aviso]}>{ROTULOS_DO_CAIXA[movimento.tipo]}</ComApoio>
    ),
  },
  { key: 'responsavel', header: 'Responsável', render: ({ movimento }) => movimento.responsavel },
  { key: 'situacao', header: 'Situação', render: situacao },
  {
    key: 'valor',
    header: 'Valor',
    align: 'right',
    // A row that carries a difference shows it instead of its effect, so a count still waiting for
    // approval shows what is missing although the balance hasn't moved. With ?? a difference of
    // zero is shown too.
    render: linha => comSinal(linha.diferencaCentavos ?? linha.efeitoCentavos),
  },
  {
    key: 'saldo',
    header: 'Saldo depois',
    align: 'right',
    render: linha => formatarCentavos(linha.saldoDepoisCentavos),
  },
]

export function DiaDoCaixa({ estado, dia, aoMudar }: { estado: EstadoDoCaixa; dia: Dia; aoMudar: (dia: Dia) => void }) {
  const resumo = resumoDoDiaDoCaixa(estado, dia)
  // Takes the distinct days in the order they first appear in the rows, keeps the last five and
  // turns them round. From seven days d1 to d7 the buttons read d7, d6, d5, d4, d3.
  const ultimosDias = [...new Set(estado.linhas.map(({ movimento }) => movimento.dia))].slice(-DIAS_A_MAO).reverse()
  return (
    <>
      <div className="flex flex-wrap items-end gap-2">
        <CampoForm label="Dia" className="w-44">
          <CampoData value={dia} max={hoje()} aoCompletar={escolhido => escolhido && aoMudar(escolhido)} />
        </CampoForm>
        {ultimosDias.map(um => (
          <Botao
            key={um}
            variante={um === dia ? 'secundario' : 'fantasma'}
            title="Dia com movimento"
            onClick={() => aoMudar(um)}
          >
            {diaBr(um)}
          </Botao>
        ))}
      </div>
      {resumo.linhas.length > 0 && (
        <p className="text-sm tabular-nums text-slate-600">
          Abriu com {formatarCentavos(resumo.aberturaCentavos)} · entraram {formatarCentavos(resumo.entradasCentavos)} ·
          saíram {formatarCentavos(resumo.saidasCentavos)} ·{' '}
          <b>fechou com {formatarCentavos(resumo.fechamentoCentavos)}</b>
          {resumo.contagem && ` · contados ${formatarCentavos(resumo.contagem.contadoCentavos)}`}
        </p>
      )}
      <DataTable
        columns={COLUNAS}
        data={resumo.linhas}
        getRowId={({ movimento }) => movimento.id}
        emptyMessage={`Nenhum movimento em ${diaBr(dia)}.`}
      />
    </>
  )
}
