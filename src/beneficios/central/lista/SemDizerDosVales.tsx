/*
 * Shows a notice with the employees whose records do not yet say whether they receive vouchers,
 * and lets a permitted user settle it. Both actions start from the same sorted list: one hands out
 * profiles, the other records, after confirmation, that these people receive none. They share one
 * useGravacao, whose gravando flag disables both buttons during a write.
 */
import { useMemo } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import type { Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { compararTexto } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { faltaDizerDosVales } from '../../oQueFaltaDizer'
import { continuaSemDizerDosVales, darPerfis, type PerfilADar, podeDarPerfil } from '../../perfis/darPerfil'
import { emPessoas } from '../../perfis/grupo'
import { perfilDaFuncao } from '../../perfis/perfis'
import type { PerfilBeneficio } from '../../tipos'

const NOMES_A_VISTA = 4

/** Quem já tem um perfil fica com o seu. */
function perfisDosCargos(fichas: readonly Funcionario[], perfis: readonly PerfilBeneficio[]): PerfilADar[] {
  const porId = mapaPorId(perfis)
  // An id that matches no current profile counts as having none, and the job decides instead.
  const doCargo = agruparPor(
    fichas,
    ({ perfilBeneficioId, cargo }) => porId.get(perfilBeneficioId ?? '') ?? perfilDaFuncao(perfis, cargo),
  )
  // People with neither a profile nor a matching job fall into a group without a profile, dropped
  // here. They stay in the notice, and if nobody else is left the profile button is hidden.
  return [...doCargo].flatMap(([perfil, delas]) => (perfil ? { perfil, fichas: delas } : []))
}

function nomesDe(fichas: readonly Funcionario[]): string {
  // With six records the text has four names and "e mais 2"; with four, resto is 0 and nothing is
  // added.
  const resto = fichas.length - NOMES_A_VISTA
  const nomes = fichas.slice(0, NOMES_A_VISTA).map(({ nome }) => nome)
  return nomes.join(', ') + (resto > 0 ? ` e mais ${resto}` : '')
}

export function SemDizerDosVales({ funcionarios }: { funcionarios: readonly Funcionario[] }) {
  const { ator } = useAuth()
  const { config } = useParametrosDP()
  const notify = useToast()
  const { gravar, gravando } = useGravacao()
  const dia = hoje()
  // The filter creates a new array, so sorting in place does not disturb the list received as a
  // prop.
  const fichas = useMemo(
    () => funcionarios.filter(ficha => faltaDizerDosVales(ficha, dia)).sort((a, b) => compararTexto(a.nome, b.nome)),
    [funcionarios, dia],
  )
  // This exit must stay below the hooks, which React requires to run in the same order on every
  // render.
  if (!fichas.length) return null

  const aDar = perfisDosCargos(fichas, config.perfis)
  // A falsy result from darPerfis becomes null, the same value the other action returns when the
  // user backs out.
  const dar = () => gravar(async () => ((await darPerfis(aDar, config, notify)) ? '' : null))
  const naoRecebem = () =>
    gravar(async () => {
      const sim = await pedirConfirmacao({
        titulo: `${emPessoas(fichas.length)} sem vales?`,
        mensagem: `${nomesDe(fichas)}: a ficha passa a dizer que não recebem vale-transporte, refeição nem alimentação.`,
        confirmar: 'Não recebem',
        cancelar: 'Voltar',
      })
      if (!sim) return null
      let ditas = 0
      for (const ficha of fichas) {
        // A record may have been answered while the dialog was open, so each one is checked again
        // just before writing. If one of three was settled meanwhile, two are written and the
        // message says two.
        if (!(await continuaSemDizerDosVales(ficha))) continue
        await gravarEdicao('funcionarios', ficha.id, ficha, { usaVT: false, usaVR: false, usaVA: false })
        ditas++
      }
      return `A ficha de ${emPessoas(ditas)} diz que não recebe vales.`
    }, 'gravar os vales nas fichas')

  const uma = fichas.length === 1
  return (
    <Aviso
      acoes={
        podeDarPerfil(ator) && (
          <>
            {aDar.length > 0 && (
              <Botao variante="secundario" disabled={gravando} onClick={dar}>
                Dar o perfil do cargo
              </Botao>
            )}
            <Botao variante="secundario" disabled={gravando} onClick={naoRecebem}>
              {uma ? 'Não recebe' : 'Não recebem'}
            </Botao>
          </>
        )
      }
    >
      <b>{emPessoas(fichas.length)}</b>{' '}
      {uma ? 'não tem na ficha se recebe vales, e fica' : 'não têm na ficha se recebem vales, e ficam'} fora dos
      pedidos: {nomesDe(fichas)}.
    </Aviso>
  )
}
