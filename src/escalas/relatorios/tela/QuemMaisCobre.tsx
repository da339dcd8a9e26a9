/*
 * Ranks who covered in the period and warns about long weeks and short rest. It takes lines and
 * registros from useCoberturas, has quemMaisCobre gather them by person, and splits the result
 * into employees and freelancers for two tables. Highlights and paper receive the whole list,
 * before the split.
 */
import { useMemo } from 'react'
import { diaEMes } from '@/data/calendario/textos'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { colunaDeNumero } from '@/data/ui/listas/colunaDeNumero'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { horasEmTexto } from '../../jornada/horas'
import { papelQuemMaisCobre } from '../papeis/papeisDasCoberturas'
import { type QuemCobriu, quemMaisCobre } from '../quemMaisCobre'
import {
  apoioDaPessoa,
  custoEmTexto,
  destaquesDeQuemCobre,
  dobrasDaPessoa,
  horasDaSemana,
  horasOuTraco,
  NOTA_DA_SEMANA,
  quantasDobras,
} from '../textos'
import { type PropsDaVista, Relatorio, Secao } from './Relatorio'
import { useCoberturas } from './useCoberturas'

/**
 * The two warnings are independent, so one person may show several weeks, a short rest, or both. A
 * week of 44h with a 3h coverage reads as 47h of 44h.
 */
function Alerta({ alerta, semanasAcima, vezesDobra, menorDescansoMin }: QuemCobriu) {
  if (!alerta) return '—'
  return (
    <div className="text-xs whitespace-normal text-amber-800">
      {semanasAcima.map(semana => (
        <p key={semana.de}>
          Semana {diaEMes(semana.de)}–{diaEMes(semana.ate)}: {horasDaSemana(semana)} de {semana.limiteHoras}h
        </p>
      ))}
      {vezesDobra > 0 && (
        <p>
          {quantasDobras(vezesDobra)} sem 11h de descanso · menor: {horasEmTexto(menorDescansoMin ?? 0)}
        </p>
      )}
    </div>
  )
}

const DE_TODOS: Coluna<QuemCobriu>[] = [
  { key: 'pessoa', header: 'Pessoa', render: p => <ComApoio apoio={[apoioDaPessoa(p)]}>{p.nome}</ComApoio> },
  colunaDeNumero('Vezes', p => p.vezes),
  colunaDeNumero('Horas', p => p.minutos, horasOuTraco),
  colunaDeNumero('Postos', p => p.postos),
]
/**
 * The column's value is the plain count, while the cell ignores it and writes its text from the
 * whole person.
 */
const DOBRAS = colunaDeNumero<QuemCobriu>(
  'Dobras',
  p => p.vezesDobra,
  (_, p) => dobrasDaPessoa(p),
)
const CUSTO = colunaDeNumero('Custo estimado', (p: QuemCobriu) => p.custoCentavos, custoEmTexto)
const ALERTA: Coluna<QuemCobriu> = { key: 'alerta', header: 'Alerta', render: p => <Alerta {...p} /> }

export function QuemMaisCobre(vista: PropsDaVista) {
  // Controls the cost column and is also passed to the paper; both must follow it, or amounts
  // hidden on screen would be printed.
  const { comDinheiro } = vista.recorte
  const { linhas, registros, leituras } = useCoberturas(vista.periodo, vista.recorte)
  // registros is a dependency too, because the weekly sums need the agendas and not just the
  // coverage lines.
  const pessoas = useMemo(() => quemMaisCobre(linhas, registros), [linhas, registros])
  // Freelancers get the common columns alone: a freelancer shift is never counted as a dobra and
  // has no overtime cost, even where the hours would touch a roster shift.
  const freelancers = pessoas.filter(({ freelancer }) => freelancer)
  return (
    <Relatorio
      {...vista}
      leituras={leituras}
      destaques={destaquesDeQuemCobre(pessoas)}
      papel={pedido => papelQuemMaisCobre({ ...pedido, pessoas, comDinheiro })}
    >
      <Secao titulo="Equipe (CLT)" apoio={NOTA_DA_SEMANA}>
        <DataTable
          columns={[...DE_TODOS, DOBRAS, ...(comDinheiro ? [CUSTO] : []), ALERTA]}
          data={pessoas.filter(({ freelancer }) => !freelancer)}
          getRowId={pessoa => pessoa.funcionarioId}
          emptyMessage="Ninguém da equipe cobriu neste período"
        />
      </Secao>
      {freelancers.length > 0 && (
        <Secao titulo="Freelancers (diária — não é colaborador)">
          <DataTable columns={DE_TODOS} data={freelancers} getRowId={pessoa => pessoa.funcionarioId} />
        </Secao>
      )}
    </Relatorio>
  )
}
