/*
 * Shows a card for each demonstration environment, from which the platform team can enter it or
 * fill it again with sample data. The environment list decides between error, loading, empty
 * notice and cards. Seeding runs on the server and may take minutes, so the card holds the page,
 * blocks its seeding buttons and, when the answer comes, shows a report by module. Modules can
 * fail or be skipped without the whole request failing, so success is judged from that report.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useState } from 'react'
import { segurarAPagina } from '@/data/trabalho/trabalhoEmAndamento'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Ambiente } from '@/sessao/tipos'
import { useNavegar } from '@/shell/inicio/navegar'
import { useAmbientes } from '../console/useAmbientes'
import { useOndeEstou } from '../console/useOndeEstou'
import type { Semeadura } from '../servidor/demonstracao/semear'
import { entrarComoSuporte } from '../suporte/entrarComoSuporte'
import { MODULOS_DA_DEMONSTRACAO, type ModuloDaDemonstracao } from './modulosDaDemonstracao'

/** Um ambiente inteiro leva minutos num computador pequeno. */
const PRAZO_MS = 900_000
/**
 * The limit is 900,000 ms, or 15 minutes, set here because seeding everything can take minutes.
 */
const demonstracaoAcao = noServidor<typeof import('./servidor/demonstracaoAcao.funcao')>('demonstracaoAcao', {
  prazoMs: PRAZO_MS,
})

/**
 * Groups digits the Brazilian way: 12345 is shown as 12.345.
 */
const comMilhares = (n: number) => n.toLocaleString('pt-BR')
/**
 * A skipped module counts as a problem just like a failed one, both in the notice and in the order
 * of the report.
 */
const temProblema = ({ erro, pulado }: Semeadura['modulos'][number]) => !!(erro || pulado)

export function AmbientesDeDemonstracao() {
  const { ambientes, erro } = useAmbientes()
  // The error is tested first: after a failed read there may be no list either, and the
  // placeholder would hide the failure.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os ambientes')} />
  if (!ambientes) return <Esqueleto linhas={3} altura="h-12" />
  const deDemonstracao = ambientes.filter(({ demonstracao }) => demonstracao)
  if (!deDemonstracao.length)
    return (
      <Aviso gravidade="info">
        Este servidor não tem um ambiente de demonstração. Ele cria um quando parte sem o ajuste DEMONSTRACAO=nao.
      </Aviso>
    )
  return deDemonstracao.map(ambiente => <Demonstracao key={ambiente.id} ambiente={ambiente} />)
}

/**
 * Each card has its own selection, progress and report, so seeding one environment does not change
 * what another card shows.
 */
function Demonstracao({ ambiente: { id, nome } }: { ambiente: Ambiente }) {
  const { trocarAmbiente } = useAuth()
  const ondeEstou = useOndeEstou()
  const navegar = useNavegar()
  const notify = useToast()
  // The empty string means that no module is chosen, and it hides the button for a single module.
  const [modulo, setModulo] = useState<ModuloDaDemonstracao | ''>('')
  /** O que se semeia agora: "semear", ou "semear:" e o módulo. */
  const [ocupado, setOcupado] = useState('')
  const [relatorio, setRelatorio] = useState<Semeadura | null>(null)

  const { gravar, gravando } = useGravacao()
  const entrar = () =>
    gravar(async () => {
      // The switch to the environment must finish before navigating, or the app would open in the
      // one the user was in before.
      await entrarComoSuporte(trocarAmbiente, { orgId: id, motivo: 'demonstracao' })
      await navegar('/app')
      return ''
    }, 'entrar na demonstração')
  // Without an argument everything is seeded; with one, only that module. The buttons wrap the
  // call in a function so that the click event is not taken for a module.
  const semearDemonstracao = async (so?: ModuloDaDemonstracao) => {
    const soltar = segurarAPagina()
    // The value tells the buttons apart: "semear" changes the label of the first, while "semear:"
    // plus a module changes the second only if that module is still the one selected. Any value
    // disables both.
    setOcupado(so ? `semear:${so}` : 'semear')
    // The old report goes away at once, so it cannot be read as the result of the run in progress.
    setRelatorio(null)
    try {
      const feito = await demonstracaoAcao({ acao: 'semear', orgId: id, modulo: so })
      setRelatorio(feito)
      // The call also succeeds when some modules did not. With 12 modules, one failed and one
      // skipped, the notice speaks of 2 and the total is left to the report.
      const problemas = feito.modulos.filter(temProblema).length
      if (problemas) notify(`Semeado com ${problemas} módulo(s) com problema — veja o relatório.`, 'error')
      else notify(`${comMilhares(feito.total)} documentos gravados.`)
    } catch (erro) {
      notify(mensagemDeErro(erro, 'semear a demonstração'), 'error')
    } finally {
      // Runs after success and failure alike; otherwise an error would leave the page held and the
      // buttons disabled.
      soltar()
      setOcupado('')
    }
  }

  return (
    <SecaoDaPagina className="flex flex-col gap-4">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
        <span className="min-w-0 flex-1 basis-48">
          <span className="flex flex-wrap items-center gap-2 font-medium text-slate-900">
            {nome || id}
            {id === ondeEstou && (
              <Selo tom="info" semPonto>
                você está aqui
              </Selo>
            )}
          </span>
          <span className="block text-xs text-slate-500">{id}</span>
        </span>
        <Botao disabled={gravando} onClick={entrar}>
          Entrar na demonstração
        </Botao>
      </div>
      <div className="flex flex-col gap-2 border-t border-slate-200 pt-4 text-sm text-slate-700">
        <p>
          Semear traz os dados fictícios para o dia de hoje. O que alguém mudou nos registros de exemplo volta ao
          começo.
        </p>
        <div className="flex flex-wrap items-center gap-2">
          <Botao variante="secundario" disabled={!!ocupado} onClick={() => semearDemonstracao()}>
            {ocupado === 'semear' ? 'Semeando…' : 'Semear tudo'}
          </Botao>
          <div className="w-72 max-w-full" data-sem-aviso>
            <Selecao
              aria-label="Só um módulo"
              opcoes={MODULOS_DA_DEMONSTRACAO}
              vazio="Só um módulo…"
              value={modulo}
              aoEscolher={setModulo}
            />
          </div>
          {modulo && (
            <Botao variante="secundario" disabled={!!ocupado} onClick={() => semearDemonstracao(modulo)}>
              {ocupado === `semear:${modulo}` ? 'Semeando…' : 'Semear este módulo'}
            </Botao>
          )}
        </div>
        {ocupado && <p role="status">Pode levar alguns minutos. Não feche esta página.</p>}
      </div>
      {relatorio && <Relatorio {...relatorio} />}
    </SecaoDaPagina>
  )
}

/**
 * Sorts a copy, because sort changes the array in place and this one belongs to the parent's
 * state. Modules with a problem count as 1 and the others as 0, so b minus a brings them to the
 * top, and within each group the server's order is kept. A module without a known label is shown
 * by its raw name.
 */
const Relatorio = ({ modulos, total }: Semeadura) => (
  <section aria-label="O que foi semeado" className="text-sm">
    <p className="mb-2 font-medium text-slate-900">{comMilhares(total)} documentos gravados</p>
    <ul className="divide-y divide-slate-200 rounded-md border border-slate-200">
      {/* O que deu errado vem primeiro. */}
      {[...modulos]
        .sort((a, b) => Number(temProblema(b)) - Number(temProblema(a)))
        .map(semeado => (
          <li key={semeado.modulo} className="flex items-start justify-between gap-4 px-3 py-1.5">
            <span className="min-w-0">
              {MODULOS_DA_DEMONSTRACAO[semeado.modulo as ModuloDaDemonstracao] ?? semeado.modulo}
              {semeado.erro && <span className="block text-red-700">Falhou: {semeado.erro}</span>}
              {semeado.pulado && <span className="block text-amber-800">Pulado: {semeado.pulado}</span>}
            </span>
            <span className="text-slate-600 tabular-nums">{comMilhares(semeado.documentos)}</span>
          </li>
        ))}
    </ul>
  </section>
)
