/*
 * Lays out the accounts view of the reconciliation screen: a progress panel for the bank accounts
 * on top, and below it a switch between stored statements and the activity log. Accounts and
 * statements are both narrowed to the companies the user's session covers before they reach the
 * child components. The result of one hook on stored statements feeds both the panel and the
 * history.
 */
import { Landmark } from 'lucide-react'
import { useState } from 'react'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Painel } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useEmpresa } from '@/sessao/empresa'
import type { ContaFinanceira } from '../../contas/tipos'
import { AndamentoPorConta } from './AndamentoPorConta'
import { filaAbertaDaConta } from './andamento'
import { HistoricoDeExtratos } from './HistoricoDeExtratos'
import { RegistroDeAtividades } from './RegistroDeAtividades'
import type { Conciliacao } from './useConciliacao'
import { useExtratosGuardados } from './useExtratosGuardados'

/**
 * The keys are also the type of the selected tab, so a new entry here needs its own branch in the
 * render below, which sends whatever is not 'extratos' to the activity log.
 */
const ABAS = { extratos: 'Extratos', atividades: 'Registro de atividades' }

export function VisaoDasContas({
  tela,
  aoLerDoBanco,
}: {
  tela: Conciliacao
  aoLerDoBanco: (conta: ContaFinanceira) => void
}) {
  const { pertenceEmpresa } = useEmpresa()
  // Called once and spread into both children, so they work from the same result rather than from
  // two separate hook states.
  const guardados = useExtratosGuardados(tela)
  const [aba, setAba] = useState<keyof typeof ABAS>('extratos')
  // A conta desativada com a fila pela metade continua à vista, até alguém a concluir ou encerrar.
  const contas = tela.contas.filter(
    conta =>
      pertenceEmpresa(conta.empresaId) &&
      (tela.oferecidas.includes(conta) || filaAbertaDaConta(conta.id, tela.sessoes)),
  )
  return (
    <>
      {contas.length ? (
        <AndamentoPorConta contas={contas} tela={tela} aoLerDoBanco={aoLerDoBanco} {...guardados} />
      ) : (
        <Painel>
          <Vazio
            icone={<Landmark />}
            titulo="Nenhuma conta bancária ainda"
            dica="Cadastre as contas em Contas & Saldos para guardar os extratos e continuar de onde parou."
          />
        </Painel>
      )}
      <Segmentos rotulo="Histórico" valor={aba} opcoes={ABAS} aoMudar={setAba} />
      {aba === 'extratos' ? (
        <HistoricoDeExtratos
          extratos={tela.extratos.filter(({ empresaId }) => pertenceEmpresa(empresaId))}
          lerOsAntigos={tela.lerOsAntigos}
          incompleto={!!tela.erro}
          mexe={!!tela.ator}
          {...guardados}
        />
      ) : (
        <RegistroDeAtividades />
      )}
    </>
  )
}
