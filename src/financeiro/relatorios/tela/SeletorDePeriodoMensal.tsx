/*
 * Picks a range of months, by a ready-made shortcut or by two separate month fields. The shortcuts
 * are rebuilt from today's month on each render, and the one shown as chosen is found by comparing
 * both ends with `valor`, so no shortcut name is stored. A range set by hand may match none of
 * them. The parent owns the range and gets a whole `Periodo` back on a change.
 */
import { mesAnterior, type Periodo } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { EscolhaDoMes, FILA_DE_FILTROS } from '../../demonstrativos/quadro/camposDoFiltro'

/**
 * Both ends are included, so a span of n months goes back n - 1: in 2024-05, '3 meses' starts at
 * 2024-03. When two shortcuts give the same range, the first one listed is shown as chosen, as
 * with '3 meses' and 'Este ano' in March.
 */
function periodosProntos(): Record<string, Periodo> {
  const mes = hoje().slice(0, 7)
  const ano = Number(mes.slice(0, 4))
  return {
    'Este mês': { de: mes, ate: mes },
    'Mês passado': { de: mesAnterior(mes), ate: mesAnterior(mes) },
    '3 meses': { de: mesAnterior(mes, 2), ate: mes },
    'Este ano': { de: `${ano}-01`, ate: mes },
    'Ano passado': { de: `${ano - 1}-01`, ate: `${ano - 1}-12` },
    '12 meses': { de: mesAnterior(mes, 11), ate: mes },
  }
}

export function SeletorDePeriodoMensal({ valor, aoMudar }: { valor: Periodo; aoMudar(periodo: Periodo): void }) {
  const prontos = periodosProntos()
  const nomes = Object.keys(prontos)
  const { de, ate } = valor
  return (
    <div className={FILA_DE_FILTROS}>
      <div className="col-span-2 flex min-w-0 flex-col gap-1">
        <span className="text-xs font-medium text-slate-600">Período</span>
        <Segmentos
          rotulo="Período"
          valor={nomes.find(nome => prontos[nome]!.de === de && prontos[nome]!.ate === ate) ?? ''}
          opcoes={nomes}
          aoMudar={nome => aoMudar(prontos[nome]!)}
        />
      </div>
      <EscolhaDoMes nome="Do mês" valor={de} aoMudar={mes => aoMudar({ de: mes, ate })} />
      <EscolhaDoMes nome="Até o mês" valor={ate} aoMudar={mes => aoMudar({ de, ate: mes })} />
      {de > ate && (
        <p role="alert" className="col-span-2 pb-2 text-sm text-red-700">
          O mês inicial está depois do final.
        </p>
      )}
    </div>
  )
}
