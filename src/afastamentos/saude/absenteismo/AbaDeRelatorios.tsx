/*
 * Shows absenteeism figures for a chosen period and prints them. The outer component checks the
 * access right and the period, and only then mounts the inner one, so the counting does not start
 * for someone who cannot read the reasons or for too long a stretch. The inner one takes its
 * numbers from useAbsenteismo and feeds the same result to the indicators, the tables and the
 * printed report.
 */
import { Printer } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useLeSaude } from '@/afastamentos/ausencias/saudeDaAusencia'
import type { Funcionario } from '@/cadastro/tipos'
import { diasEntre, type Periodo, somarMeses } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { DIAS_DA_SEMANA_CURTOS } from '@/data/calendario/textos'
import { abrirPapel } from '@/data/papel/abrir'
import { pluralizar } from '@/data/texto/basico'
import { quantidadeEmTexto } from '@/data/texto/quantidade'
import { BarraDeAndamento } from '@/data/trabalho/BarraDeAndamento'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { ListaDeBarras } from '@/data/ui/graficos/barras'
import { type Indicador, Indicadores } from '@/data/ui/graficos/Indicadores'
import { PeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { periodoValido } from '@/data/ui/listas/periodo'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { podeLerMotivosDasAusencias } from '@/sessao/permissoes/direitos'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { agruparAtestados, ehDeSaude } from '../atestados/grupoDeAtestado'
import type { Absenteismo } from './calcularAbsenteismo'
import { indiceEmTexto, montarRelatorioDeAbsenteismo } from './papelDoAbsenteismo'
import { QuadrosDeSaude } from './QuadrosDeSaude'
import { TabelaDoBradford, TabelaDosRecortes } from './TabelasDoAbsenteismo'
import { useAbsenteismo } from './useAbsenteismo'

/**
 * Two years with a leap day among them make 365 + 366 = 731 days. The comparison below is strict,
 * so diasEntre may return 730 at most.
 */
const MAXIMO_DE_DIAS = 731

interface Props {
  /** De todas as empresas: de quem se transferiu, cada dia é da empresa em que estava. */
  pessoas: ReadonlyMap<string, Funcionario>
}

export function AbaDeRelatorios({ pessoas }: Props) {
  const { role, permissoes, isSuperAdmin } = useAuth()
  // Covers twelve calendar months, counting the current one: opened on 2026-10-20, it runs from
  // 2025-11-01 to 2026-10-20. The function form makes React work it out only when the component
  // mounts.
  const [periodo, setPeriodo] = useState(() => ({ de: somarMeses(`${hoje().slice(0, 7)}-01`, -11), ate: hoje() }))
  // This return must stay below the hooks, which React needs to run in the same order on each
  // render.
  if (!podeLerMotivosDasAusencias(role, permissoes?.papeisExtras, isSuperAdmin))
    return (
      <Aviso gravidade="info">
        Os relatórios separam cada ausência pelo tipo (saúde, falta, direito da lei), e o tipo é dado do DP que este
        acesso não lê — os números sairiam errados. Peça o papel extra RH em Usuários & Permissões, ou peça o relatório
        ao DP.
      </Aviso>
    )
  // periodoValido has to come first: the `!` after diasEntre relies on both ends being real days.
  const serve = periodoValido(periodo) && diasEntre(periodo.de, periodo.ate)! < MAXIMO_DE_DIAS
  return (
    <>
      <PeriodoRapido valor={periodo} aoMudar={setPeriodo} />
      {serve ? (
        <Relatorio periodo={periodo} pessoas={pessoas} />
      ) : (
        <Aviso>Escolha um período de até dois anos, com o fim depois do início.</Aviso>
      )}
    </>
  )
}

/**
 * The days lost are shown by type, and the first indicator sets the total absent against the days
 * planned. Excused hours are a separate figure in hours, because they cover part of a day and are
 * not lost days.
 */
function indicadoresDe({ geral, horasAbonadas }: Absenteismo): Indicador[] {
  const { saude, falta, lei, outro } = geral.porTipo
  const escrito = (n: number) => n.toLocaleString('pt-BR')
  return [
    {
      rotulo: 'Absenteísmo',
      valor: indiceEmTexto(geral),
      apoio: `${escrito(geral.ausentes)} de ${escrito(geral.previstos)} dias`,
    },
    { rotulo: 'Saúde', valor: escrito(saude), apoio: 'dias perdidos' },
    { rotulo: 'Faltas', valor: escrito(falta), apoio: 'dias perdidos' },
    { rotulo: 'Direitos da lei', valor: escrito(lei), apoio: 'dias perdidos' },
    { rotulo: 'Outros', valor: escrito(outro), apoio: 'dias perdidos' },
    { rotulo: 'Horas abonadas', valor: `${quantidadeEmTexto(horasAbonadas)} h`, apoio: 'em parte do dia' },
  ]
}

function Relatorio({ periodo, pessoas }: Props & { periodo: Periodo }) {
  const { resultado, bradford, ausencias, andamento, erro } = useAbsenteismo(periodo, pessoas)
  const { empresasVisiveis, empresaSelecionada } = useEmpresa()
  const identidade = useIdentidadeVisual()
  const leSaude = useLeSaude()
  const notify = useToast()
  // Works out two things from the same absences: the groups of medical certificates for the health
  // charts, and how many absences have no readable reason, for the warning. The days are ISO
  // strings, so the text comparison follows the calendar, and both ends of the period count.
  const { grupoIds, semMotivo } = useMemo(() => {
    const noPeriodo = (dia: string) => periodo.de <= dia && dia <= periodo.ate
    // Certificates are grouped before the period is applied, and each group is judged by its own
    // start. With a period from 2026-10-01, a group whose `de` is 2026-09-30 is left out even if
    // it runs into October. Refused groups are dropped too.
    const valem = agruparAtestados(ausencias.filter(ehDeSaude)).filter(
      a => a.situacao !== 'recusado' && noPeriodo(a.de),
    )
    return {
      grupoIds: new Set(valem.map(({ grupoId }) => grupoId)),
      semMotivo: ausencias.filter(({ motivo, data }) => !motivo && noPeriodo(data)).length,
    }
  }, [ausencias, periodo])

  // The error is tested before the missing result; the other way round, a failure that leaves no
  // result would look like a count still in progress.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'apurar o absenteísmo')} />
  if (!resultado)
    return (
      <>
        <BarraDeAndamento rotulo="Contando os dias de cada pessoa" andamento={andamento} />
        <Esqueleto linhas={8} altura="h-10" />
      </>
    )

  const imprimir = () => {
    const doAmbiente = marcaDaIdentidade(identidade)
    // The heading carries the selected company's name, or the name from the environment's identity
    // when no visible company matches the selection.
    const empresa = empresasVisiveis.find(({ id }) => id === empresaSelecionada)?.nome ?? doAmbiente.empresa
    const papel = montarRelatorioDeAbsenteismo({ resultado, bradford, periodo, marca: { ...doAmbiente, empresa } })
    // abrirPapel hands back its failure as a value, so it must be looked at here or the user would
    // click and see nothing happen.
    const falha = abrirPapel(papel, 'o relatório de absenteísmo')
    if (falha) notify(falha, 'error')
  }
  // Label and count are paired by position, so inicioPorDiaDaSemana must follow the same weekday
  // order as DIAS_DA_SEMANA_CURTOS and have an entry for each label. A different order would put
  // the counts under the wrong days without an error.
  const inicios = DIAS_DA_SEMANA_CURTOS.map((rotulo, i) => ({ rotulo, valor: resultado.inicioPorDiaDaSemana[i]! }))

  return (
    <>
      <div className="flex flex-wrap items-center justify-between gap-3">
        <p className="text-sm text-slate-600">
          Dias perdidos sobre os que a escala previa, até hoje. A falta que só o ponto mostra conta depois de lançada.
        </p>
        <Botao variante="secundario" icone={<Printer aria-hidden size={16} />} onClick={imprimir}>
          Imprimir o relatório
        </Botao>
      </div>
      <Indicadores itens={indicadoresDe(resultado)} />
      {resultado.semEscalaApuravel > 0 && (
        <Aviso>
          {pluralizar(resultado.semEscalaApuravel, 'pessoa tem', 'pessoas têm')} uma escala que não diz os dias de
          trabalho, e essa escala ficou fora da conta. Complete a lotação em Escalas & Turnos.
        </Aviso>
      )}
      {semMotivo > 0 && (
        <Aviso>
          {pluralizar(semMotivo, 'ausência sem motivo legível ficou', 'ausências sem motivo legível ficaram')} fora da
          conta.
        </Aviso>
      )}
      <TabelaDosRecortes resultado={resultado} />
      <div className="grid grid-cols-1 gap-4 lg:grid-cols-3">
        <Cartao>
          <CartaoTitulo>Dia da semana em que o atestado começa</CartaoTitulo>
          <ListaDeBarras linhas={inicios} formatar={String} />
        </Cartao>
        {leSaude && <QuadrosDeSaude grupoIds={grupoIds} />}
      </div>
      <TabelaDoBradford linhas={bradford} />
    </>
  )
}
