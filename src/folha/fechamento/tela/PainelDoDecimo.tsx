/*
 * Shows the three steps of declaring a year's 13th salary to eSocial: the payroll closed in the
 * system, the S-1200 remunerations and the S-1299 closing. It reads the closed 13th payrolls and
 * the eSocial period records of the year, passes them with the month's events to
 * situacaoDoDecimoNoEsocial, and draws the steps from the answer. That function decides what may
 * be generated, closed or reopened; the panel adds the user's own right to act. The buttons open
 * the windows supplied by useAcoesDoPeriodo, which must stay rendered at the end for them to
 * appear.
 */
import { onde } from '@nuvem/cliente/banco'
import { registroDoMes, situacoesDaCompetencia } from '@/cadastro/esocial/competencia'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { temPapel } from '@/sessao/permissoes/ator'
import { DP } from '@/sessao/permissoes/conjuntos'
import { NADA_ENVIADO, SO_O_DP_VE } from './passosDoMes'
import { type DecimoDoAno, situacaoDoDecimoNoEsocial } from './situacaoDoDecimo'
import { useAcoesDoPeriodo } from './useAcoesDoPeriodo'
import type { FechamentoDoMes } from './useFechamentoDoMes'

type Decimo = DecimoDoAno & { id: string; parcela: string; empresaId?: string | null }

export function PainelDoDecimo({ mes }: { mes: FechamentoDoMes }) {
  const { competencia, empresa, eventos, ambiente } = mes
  const { ator } = useAuth()
  // The period passed is the bare year, '2026' out of '2026-12', so the actions work on the annual
  // period and not on the month the screen is showing.
  const { podeAgir, abrir, aAprovar, aprovar, janelas } = useAcoesDoPeriodo(mes, competencia.slice(0, 4))
  const ano = Number(competencia.slice(0, 4))
  const empresaId = empresa?.id ?? ''
  const decimos = useCollection<Decimo>('decimos_fechados', onde('ano', '==', ano))
  // The annual record is stored under competencia as text, hence String(ano), while
  // decimos_fechados is queried with ano as a number.
  const registros = useCollection('esocial_competencias', onde('competencia', '==', String(ano)))
  // The 13th payroll is picked by its 'anual' instalment and by company. A missing company becomes
  // the same empty value on both sides, so a payroll saved without empresaId matches a screen
  // without a company.
  const { decimoFechado, s1200, situacao, podeGerar, podeFechar, podeReabrir, avisoDoPrazo, diasParaOPrazo } =
    situacaoDoDecimoNoEsocial({
      ano,
      eventos,
      empresaId,
      ambiente,
      registro: registroDoMes(registros.data, String(ano), empresaId, ambiente),
      decimo: decimos.data.find(d => d.parcela === 'anual' && (d.empresaId ?? '') === empresaId),
      executa: !!ator && temPapel(ator, ...DP),
      hoje: hoje(),
    })
  // These returns come after all the hooks, since React needs the same hooks to run on every
  // render. The error goes first so that a failed read shows its message instead of a placeholder.
  if (decimos.erro) return <ErroComTentar mensagem={mensagemDeErro(decimos.erro, 'ler o 13º fechado')} />
  // Waits for every source, because half-loaded data would briefly read as nothing closed or
  // nothing sent.
  if (decimos.carregando || registros.carregando || mes.lendoOEsocial) return <Esqueleto linhas={4} altura="h-16" />
  const enviadas = s1200.total
    ? `${s1200.aceitos} aceita(s) · ${s1200.aCaminho} a caminho · ${s1200.rascunhos} em rascunho · ${s1200.recusados} recusada(s)`
    : NADA_ENVIADO
  // Spreading podeGerar and podeFechar fills in pode and motivo, which disable the button and
  // explain why. Without a known ambiente the second step says who can see the submissions rather
  // than claiming there were none. In the third, reopening replaces closing whenever podeReabrir
  // is true.
  const passos = [
    {
      titulo: '1. O 13º completo, fechado no sistema',
      resumo: decimoFechado
        ? `${decimoFechado.pessoas} pessoa(s) · pago ${diaBr(decimoFechado.pagamentoEm) || 'sem dia'}`
        : 'ainda não fechado',
    },
    {
      titulo: '2. As remunerações do 13º (S-1200)',
      resumo: ambiente ? enviadas : SO_O_DP_VE,
      acao: { rotulo: 'Gerar o 13º', fazer: () => abrir('gerarMes'), ...podeGerar },
      aprova: podeAgir && aAprovar > 0,
    },
    {
      titulo: '3. O fechamento do ano (S-1299)',
      resumo: situacao === 'aberta' ? NADA_ENVIADO : situacoesDaCompetencia[situacao].rotulo,
      acao: podeReabrir
        ? { rotulo: 'Reabrir', fazer: () => abrir('reabrirMes'), pode: true, motivo: null }
        : { rotulo: 'Fechar o 13º', fazer: () => abrir('fecharMes'), ...podeFechar },
    },
  ]
  // The deadline notice is plain information with 16 or more days left and turns to attention from
  // 15 downwards. A step's reason is displayed even to users who cannot act, whose buttons stay
  // disabled.
  return (
    <SecaoDaPagina className="max-w-3xl">
      <CartaoTitulo>O 13º de {ano} no eSocial</CartaoTitulo>
      {avisoDoPrazo && <Aviso gravidade={diasParaOPrazo > 15 ? 'info' : 'atencao'}>{avisoDoPrazo}</Aviso>}
      <ol className="mt-2 divide-y divide-slate-100">
        {passos.map(({ titulo, resumo, acao, aprova }) => (
          <li key={titulo} className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2 py-3 text-sm">
            <div className="min-w-48 flex-1">
              <p className="font-medium text-slate-900">{titulo}</p>
              <p className="text-slate-600">{resumo}</p>
              {acao?.motivo && <p className="text-xs text-slate-600">{acao.motivo}</p>}
            </div>
            {aprova && <Botao onClick={aprovar}>Aprovar os rascunhos ({aAprovar})</Botao>}
            {acao && (
              <Botao variante="secundario" disabled={!acao.pode || !podeAgir} onClick={acao.fazer}>
                {acao.rotulo}
              </Botao>
            )}
          </li>
        ))}
      </ol>
      {janelas}
    </SecaoDaPagina>
  )
}
