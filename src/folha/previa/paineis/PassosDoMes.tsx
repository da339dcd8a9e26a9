/*
 * Draws the steps that take a payroll month from checkup to accounts payable. It reads the month's
 * lotes and expenses, finds the closed payroll of each company in the lines, and hands the counts
 * and states to `passosDoMes`, which decides the state of each step. `fraseDoPasso` turns the same
 * result into the section's summary. A closed month waits for both reads before showing any step.
 */
import { onde } from '@nuvem/cliente/banco'
import { ArrowRight, Check, Circle, Lock, type LucideIcon, Minus } from 'lucide-react'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { PedidoDaFolha } from '../../contas/pedidoDaFolha'
import { folhaFechadaVigente } from '../../folhaFechada'
import { ninguemBateuOPonto } from '../faltasPorFaltaDeBatida'
import type { LinhaDaPrevia } from '../lista/linhasDaPrevia'
import { fraseDoPasso, loteDoMes, type PassoDoMes, passosDoMes } from '../passosDoMes'
import { SecaoRecolhivel } from '../SecaoRecolhivel'
import type { Previa } from '../tipos'

/**
 * Typed as a Record over the step states, so adding a state to `PassoDoMes` does not compile until
 * it has a look here.
 */
const APARENCIA: Record<PassoDoMes['estado'], { Icone: LucideIcon; linha?: string; titulo?: string }> = {
  feito: { Icone: Check, titulo: 'text-slate-600' },
  agora: { Icone: ArrowRight, linha: 'bg-marca-50', titulo: 'font-semibold' },
  bloqueado: { Icone: Lock, titulo: 'text-slate-600' },
  recomendado: { Icone: Circle, linha: 'bg-slate-50' },
  dispensado: { Icone: Minus, linha: 'opacity-80', titulo: 'text-slate-600' },
}

function ItemDoPasso({ passo: { titulo, detalhe, estado, dono, opcional, porque, onde } }: { passo: PassoDoMes }) {
  // Takes the icon out, leaving only the class names in `estilo`.
  const { Icone, ...estilo } = APARENCIA[estado]
  return (
    <li className={juntarClasses('flex gap-2 rounded-md px-2 py-1.5', estilo.linha)}>
      <Icone
        role="img"
        aria-label={estado}
        size={16}
        className={juntarClasses('mt-0.5 shrink-0', estado === 'feito' ? 'text-emerald-600' : 'text-slate-500')}
      />
      <div className="min-w-0">
        <p className="flex flex-wrap items-center gap-x-2">
          <span className={estilo.titulo}>{titulo}</span>
          {estado === 'agora' && dono === 'financeiro' && <Selo tom="info">com o Financeiro</Selo>}
          {opcional && estado === 'recomendado' && <span className="text-xs text-slate-600">não impede fechar</span>}
        </p>
        {detalhe && (
          <p className="text-xs text-slate-600">
            {detalhe}
            {onde && (
              <>
                {' '}
                <LinkDeRota to={onde.para}>{onde.nome}</LinkDeRota>.
              </>
            )}
          </p>
        )}
        {estado === 'bloqueado' && porque && <p className="text-xs text-slate-600">espera: {porque}</p>}
      </div>
    </li>
  )
}

export function PassosDoMes({ previa, linhas }: { previa: Previa; linhas: readonly LinhaDaPrevia[] }) {
  const { competencia, checkup, fechadas } = previa
  const lotes = useCollection<PedidoDaFolha & { id: string }>('folha_pedidos', onde('competencia', '==', competencia))
  const despesas = useCollection('despesas', onde('competenciaFolha', '==', competencia))
  const { carregando, erro } = juntarLeituras(lotes, despesas)
  // One entry per distinct company in the lines, falsy where there is no closed payroll in force.
  // Two hundred lines from two companies give two entries.
  const fechamentos = [...new Set(linhas.map(({ empresaId }) => empresaId))].map(id =>
    folhaFechadaVigente(fechadas, competencia, id),
  )
  // The length check matters because `every` is true on an empty array: without it, a month with
  // no lines would count as closed.
  const fechada = fechamentos.length > 0 && fechamentos.every(Boolean)
  // Only a closed month has to wait, since the steps look at `lote` only together with `fechada`.
  // Going on with the data still loading could show a lote as not prepared when it already is.
  if (fechada && (carregando || erro)) {
    const espera = erro ? mensagemDeErro(erro, 'ler o lote da folha') : 'Lendo o lote da folha…'
    return (
      <SecaoRecolhivel titulo="Passos do mês" resumo="Folha fechada.">
        {espera}
      </SecaoRecolhivel>
    )
  }
  // `pessoas` adds the falhas to the lines, so a month in which there are only falhas still gets
  // its steps instead of the message for an empty payroll.
  const andamento = passosDoMes({
    pessoas: linhas.length + previa.falhas.length,
    saidas: previa.saidas.length,
    impedimento: checkup.motivo,
    faltasEmAberto: previa.faltasEmAberto.length,
    ninguemBateuOPonto: ninguemBateuOPonto(previa.pessoas),
    postosPorConferir: checkup.conferencia.texto,
    periodoEncerrado: previa.periodo.tipo === 'encerrado',
    fechada,
    lote: loteDoMes(fechamentos, lotes.data, despesas.data),
  })
  return (
    <SecaoRecolhivel titulo="Passos do mês" resumo={fraseDoPasso(andamento)}>
      <ol className="space-y-1">
        {andamento.passos.map(passo => (
          <ItemDoPasso key={passo.chave} passo={passo} />
        ))}
      </ol>
    </SecaoRecolhivel>
  )
}
