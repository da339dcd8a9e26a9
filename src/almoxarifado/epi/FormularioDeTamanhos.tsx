/*
 * Edits the clothing sizes and the cut of one person, over the record as it is being read. The
 * draft hook keeps the values being edited beside those found on opening; comparing the two
 * enables the button, and both go to the write. After a successful write the draft is dropped and
 * the form follows the stored record again.
 */
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useRascunhoAoVivo } from '@/data/ui/formulario/useRascunhoAoVivo'
import type { Opcoes } from '@/data/ui/listas/opcoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { gravaTamanhos } from '../saldos/quemGrava'
import type { TamanhosDaPessoa } from '../tiposDoMaterial'
import { type CampoDeTamanho, MODELAGENS, ROUPAS, tamanhosGuardados } from './tamanhos'

const fraseDaFalha = (erro: unknown): string =>
  `Não consegui gravar os tamanhos: ${motivoDoErro(erro)}. Se for permissão, peça a área Suprimentos ao administrador.`

interface Props {
  funcionarioId: string
  guardados: TamanhosDaPessoa | undefined
}

export function FormularioDeTamanhos({ funcionarioId, guardados }: Props) {
  const { form, aoAbrir, mudar, descartar } = useRascunhoAoVivo(tamanhosGuardados(guardados))
  const { gravar, gravando } = useGravacao({ frase: fraseDaFalha })
  const { ator } = useAuth()
  // The right asked for depends on whether the person already has a record: changing one is
  // 'editar', the first one is 'inserir'. Without it the fields are disabled and the button is not
  // shown.
  const pode = !!ator && gravaTamanhos(ator, guardados ? 'editar' : 'inserir')
  // Compared as text, so both objects need their fields in the same order; a value changed and
  // then put back counts as no change.
  const mudou = JSON.stringify(form) !== JSON.stringify(aoAbrir)

  async function salvar() {
    const feito = await gravar(async () => {
      // The opening values go along with the new ones, so the write can tell what was edited here.
      // criar covers the person who has no sizes recorded yet.
      await gravarEdicao('almox_pessoas', funcionarioId, aoAbrir, form, { criar: true })
      return 'Tamanhos gravados. As próximas entregas já sugerem estes tamanhos.'
    })
    // If the write fails, the draft stays, and what was chosen can be sent again without filling
    // it in anew.
    if (feito) descartar()
  }

  const escolha = (campo: CampoDeTamanho, rotulo: string, opcoes: Opcoes) => (
    <CampoForm key={campo} label={rotulo}>
      <Selecao
        aria-label={campo === 'genero' ? rotulo : `Tamanho de ${rotulo.toLowerCase()}`}
        disabled={!pode}
        value={form[campo]}
        vazio="Não informado"
        opcoes={opcoes}
        aoEscolher={valor => mudar({ [campo]: valor })}
      />
    </CampoForm>
  )
  return (
    <div className="flex flex-col gap-3">
      <GradeDoFormulario minimo="8rem">
        {ROUPAS.map(({ campo, rotulo, tamanhos }) => {
          // A stored size that has left the list is added as an extra option, or the select would
          // have no option for its own value. With P, M and G on offer and XG stored, the options
          // become P, M, G and XG.
          const todos = form[campo] && !tamanhos.includes(form[campo]) ? [...tamanhos, form[campo]] : tamanhos
          return escolha(campo, rotulo, todos)
        })}
        {escolha('genero', 'Modelagem', MODELAGENS)}
      </GradeDoFormulario>
      <p className="max-w-prose text-xs leading-4 text-slate-600">
        A entrega usa estes tamanhos para sugerir a grade. Modelagem é o corte do uniforme e do colete (feminino ou
        masculino).
      </p>
      {pode && (
        <div>
          <Botao variante="secundario" disabled={!mudou || gravando} onClick={salvar}>
            {gravando ? 'Gravando…' : 'Gravar tamanhos'}
          </Botao>
        </div>
      )}
    </div>
  )
}
