/*
 * Lets the user pick a person and then shows the vacation form for that person. The choice is held
 * by the parent: the picker reports an id through aoEscolher, and the matching record returns as
 * funcionario, which decides between the prompt and the form.
 */
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import type { Calendario } from '@/data/calendario/feriados'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { type OpcaoDePessoa, SeletorPessoa } from '@/data/ui/pessoas/SeletorPessoa'
import type { Ferias } from '../../tipos'
import { LancamentoDeFerias } from '../LancamentoDeFerias'
import { enderecoDasFerias } from './listas'

interface Props {
  opcoes: readonly OpcaoDePessoa[]
  aoEscolher: (funcionarioId: string) => void
  /**
   * Undefined until someone is chosen; the picker then opens by itself on mounting.
   */
  funcionario: Funcionario | undefined
  /** Os da pessoa. */
  registros: readonly Ferias[]
  /**
   * Not used by name below: it travels inside resto to LancamentoDeFerias, as would any other prop
   * added here without being destructured.
   */
  hoje: Dia
  /**
   * Called only once there is a person, because the holidays are worked out per person.
   */
  feriadosDe: (pessoa: Funcionario) => Calendario
  aoFechar: () => void
}

/**
 * The key on the form remounts it when the person changes; without it, React would keep the state
 * typed for the previous one. Saving and cancelling both end in aoFechar, so the caller cannot
 * tell them apart.
 */
export const PainelDeLancamentoDeFerias = ({
  opcoes,
  aoEscolher,
  funcionario,
  registros,
  feriadosDe,
  aoFechar,
  ...resto
}: Props) => (
  <div className={`flex flex-col gap-4 ${funcionario ? '' : 'min-h-72'}`}>
    <CampoForm label="Pessoa">
      <SeletorPessoa
        id="pessoa-das-ferias"
        opcoes={opcoes}
        valor={funcionario?.id ?? ''}
        aoMudar={aoEscolher}
        permiteVazio={false}
        placeholder="Buscar pelo nome..."
        abrirAoMontar={!funcionario}
      />
    </CampoForm>
    {funcionario ? (
      <>
        <p className="text-sm text-slate-600">
          O valor das férias, o recibo e o aviso impresso ficam na ficha:{' '}
          <LinkDeRota to={enderecoDasFerias(funcionario.id)}>abrir a aba Férias de {funcionario.nome}</LinkDeRota>
        </p>
        <LancamentoDeFerias
          key={funcionario.id}
          funcionario={funcionario}
          registrosDaPessoa={registros}
          feriados={feriadosDe(funcionario)}
          aoSalvar={aoFechar}
          aoCancelar={aoFechar}
          {...resto}
        />
      </>
    ) : (
      <p className="text-sm text-slate-600">Escolha a pessoa para ver o período aquisitivo e lançar.</p>
    )}
  </div>
)
