/*
 * Lists the contracts that ended before the current one and lets someone open the settlement of
 * each or undo the readmission. The list comes from the employee record, and `rescisoes` serves to
 * tell which contracts have a confirmed settlement to show. Opening one is left to the caller,
 * through `aoVer`, while undoing is done here after a question.
 */
import { podeTirarFichas } from '@/cadastro/saida/direitos'
import { desfazerReadmissaoDaFicha } from '@/cadastro/saida/fichaDeColaborador'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import type { Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { useAuth } from '@/sessao/contexto'

interface Props {
  func: Funcionario
  rescisoes: readonly Rescisao[]
  /**
   * Receives the day on which that contract ended, not the id of the settlement.
   */
  aoVer: (saida: Dia) => void
}

/** De quem foi readmitido: cada contrato que acabou, com o acerto que teve. */
export function ContratosAnteriores({ func, rescisoes, aoVer }: Props) {
  const { ator } = useAuth()
  const { gravar, gravando } = useGravacao()
  // `toReversed` gives a copy, so the list in the record keeps its order; here the last one in it
  // comes first.
  const contratos = (func.contratosAnteriores ?? []).toReversed()
  if (!contratos.length) return null

  // Null means the person gave up and nothing was changed; the text is returned only after the
  // record has been undone. A failure is not caught here and goes up to `gravar`.
  async function desfazer(): Promise<string | null> {
    const confirmou = await pedirConfirmacao({
      titulo: 'Desfazer a readmissão?',
      mensagem: 'A ficha volta a ser a de quem saiu, com a matrícula, o salário e o acerto de antes.',
      tom: 'atencao',
      confirmar: 'Desfazer a readmissão',
    })
    if (!confirmou) return null
    await desfazerReadmissaoDaFicha(func.id)
    return 'Readmissão desfeita.'
  }

  // A contract whose settlement is missing from `rescisoes`, or is there but not as 'confirmada',
  // is listed without the button. Undoing needs both `antesDaReadmissao` in the record and the
  // right to remove records.
  return (
    <SecaoDoFormulario id="contratos-anteriores" titulo="Contratos anteriores">
      <ul aria-label="Contratos anteriores" className="divide-y divide-slate-100 text-sm">
        {contratos.map(({ admissao, desligamentoEm, matricula, rescisaoId }) => (
          <li key={admissao} className="flex flex-wrap items-center justify-between gap-2 py-2">
            <span>
              {diaBr(admissao)} a {diaBr(desligamentoEm)}
              {matricula && `, matrícula ${matricula}`}
            </span>
            {rescisoes.some(({ id, situacao }) => id === rescisaoId && situacao === 'confirmada') && (
              <Botao variante="escritorio" onClick={() => aoVer(desligamentoEm)}>
                Ver o acerto
              </Botao>
            )}
          </li>
        ))}
      </ul>
      {func.antesDaReadmissao && podeTirarFichas(ator) && (
        <div>
          <Botao
            variante="secundario"
            disabled={gravando}
            onClick={() => void gravar(desfazer, 'desfazer a readmissão')}
          >
            Desfazer a readmissão
          </Botao>
        </div>
      )}
    </SecaoDoFormulario>
  )
}
