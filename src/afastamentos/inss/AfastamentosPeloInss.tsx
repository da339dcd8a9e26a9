/*
 * Reads the zeroed-schedule periods whose fimBusca is recent enough, narrows them to INSS leaves
 * of people in the selected company who have not left, and lists them above a page's main list.
 * Each row renders the follow-up for its period, which reports back how many pending items it
 * found. Those counts live in this component's state and decide the title, so the title can change
 * after the rows have rendered.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo, useState } from 'react'
import { quemJaSaiu } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { compararTexto, pluralizar } from '@/data/texto/basico'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { afastamentoPeloInss, MOTIVOS_DE_ZERAR, rotuloDoPeriodo } from '@/escalas/jornada/escalaZerada'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useLeSaude } from '../ausencias/saudeDaAusencia'
import { AcompanhamentoDoInssDoPeriodo } from './AcompanhamentoDoInssDoPeriodo'
import { DIAS_DE_ACOMPANHAMENTO_DEPOIS_DA_VOLTA } from './pendenciasDoInss'

/** Os afastamentos em curso, e os que acabaram há pouco, de quem trabalha na empresa escolhida. */
export function AfastamentosPeloInss({ fichas }: { fichas: readonly Funcionario[] }) {
  const leSaude = useLeSaude()
  const { empresaSelecionada } = useEmpresa()
  // Without the right to read health data the hook receives semColecao in place of the collection,
  // since a hook cannot be called conditionally.
  const { data, erro } = useCollection(
    leSaude ? 'escalas_zeradas' : semColecao,
    onde('fimBusca', '>=', somarDias(hoje(), -DIAS_DE_ACOMPANHAMENTO_DEPOIS_DA_VOLTA)),
  )
  // Keyed by period id. A count left by a period that has dropped out of the list does no harm,
  // because the title looks up just the ids still listed.
  const [pendencias, setPendencias] = useState<Record<string, number>>({})
  const jaSaiu = useMemo(() => quemJaSaiu(fichas), [fichas])
  // The filters build new arrays, so the sort does not reorder the hook's own data.
  const periodos = data
    .filter(({ motivo, canceladoEm }) => afastamentoPeloInss(motivo) && !canceladoEm)
    .filter(({ empresaDaPessoa }) => passaNaEmpresa(empresaDaPessoa, empresaSelecionada))
    .filter(({ funcionarioId }) => !jaSaiu(funcionarioId, hoje()))
    .sort((a, b) => compararTexto(b.fimBusca, a.fimBusca) || compararTexto(a.inicio, b.inicio))
  // Checked before the empty list, so a failed read is not mistaken for having no leaves.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os afastamentos pelo INSS')} />
  if (!periodos.length) return null
  const pedem = periodos.filter(({ id }) => pendencias[id]).length
  // With 5 periods of which 2 have pending items, the count is 2; with none pending it falls back
  // to all 5.
  const quantos = `${pluralizar(pedem || periodos.length, 'afastamento', 'afastamentos')} pelo INSS`

  return (
    <AntesDaLista
      tituloDosAvisos={pedem ? `${quantos} ${pedem === 1 ? 'pede' : 'pedem'} algo` : quantos}
      avisos={
        <ul className="cartao max-h-96 divide-y divide-slate-200 overflow-y-auto py-0">
          {periodos.map(periodo => (
            <li key={periodo.id} className="flex flex-col gap-1 py-3 text-sm text-slate-700">
              <p>
                <strong className="font-medium text-slate-900">{periodo.funcionarioNome}</strong> ·{' '}
                {rotuloDoPeriodo(periodo)} · {MOTIVOS_DE_ZERAR[periodo.motivo!]}
              </p>
              <AcompanhamentoDoInssDoPeriodo
                periodo={periodo}
                leSaude={leSaude}
                nome={periodo.funcionarioNome ?? ''}
                hoje={hoje()}
                mostrarPendencias={3}
                aoContar={(id, n) => setPendencias(atuais => ({ ...atuais, [id]: n }))}
              />
            </li>
          ))}
        </ul>
      }
    />
  )
}
