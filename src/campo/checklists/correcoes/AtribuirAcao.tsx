/*
 * Shows a form that sets who resolves a correction and by when. Opening it loads the people who
 * can be chosen, while the two fields start from the correction's current values. Saving sends
 * both fields together, and the button stays off while a save is running or while neither field
 * differs from what the correction already has.
 */
import { useEffect, useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { SeletorPessoa } from '@/data/ui/pessoas/SeletorPessoa'
import type { AcaoDoChecklist } from '../acoes'
import { atribuirAcao, pessoasDaTratativa } from '../modelos/tratativa'

type Pessoas = Awaited<ReturnType<typeof pessoasDaTratativa>>

/** Quem cuida da correção, e até quando. */
export function AtribuirAcao({ acao: { id, responsavelUid, responsavelNome, prazo } }: { acao: AcaoDoChecklist }) {
  const [pessoas, setPessoas] = useState<Pessoas>([])
  // Holds only a failure to load the people; a failed save gets its message through the recording
  // hook below.
  const [erro, setErro] = useState('')
  // The props only seed these two fields. If the correction changes while the form stays mounted,
  // what is typed here remains.
  const [quem, setQuem] = useState(responsavelUid)
  const [ate, setAte] = useState(prazo)
  const { gravar, gravando } = useGravacao({ frase: falha => (falha as Error).message })

  useEffect(() => {
    // An answer that arrives after the form closes, or after the id changes, is dropped; otherwise
    // the people of one correction could appear in another.
    let saiu = false
    pessoasDaTratativa(id).then(
      lidas => saiu || setPessoas(lidas),
      (falha: Error) => saiu || setErro(falha.message),
    )
    return () => {
      saiu = true
    }
  }, [id])

  const salvar = () =>
    gravar(async () => {
      // Both values go every time, even when only one was changed.
      await atribuirAcao(id, { responsavelUid: quem, prazo: ate })
      return 'Responsável e prazo salvos.'
    })

  const opcoes = pessoas.map(({ uid, nome, papel }) => ({ id: uid, nome, detalhe: papel }))
  // Até a lista chegar, quem já está com a correção continua à vista.
  const jaEsta = responsavelUid && !opcoes.some(opcao => opcao.id === responsavelUid)
  return (
    <BlocoDaJanela titulo="Responsável e prazo">
      {erro && <Aviso gravidade="impede">{erro}</Aviso>}
      <GradeDoFormulario minimo="12rem">
        <CampoForm label="Quem resolve">
          <SeletorPessoa
            rotulo="Quem resolve"
            opcoes={jaEsta ? [{ id: responsavelUid, nome: responsavelNome }, ...opcoes] : opcoes}
            valor={quem}
            aoMudar={setQuem}
            permiteVazio
          />
        </CampoForm>
        <CampoForm label="Prazo">
          <CampoData value={ate} aoMudar={setAte} min={hoje()} />
        </CampoForm>
      </GradeDoFormulario>
      <Botao
        variante="secundario"
        className="mt-3"
        disabled={gravando || (quem === responsavelUid && ate === prazo)}
        onClick={salvar}
      >
        Salvar responsável e prazo
      </Botao>
    </BlocoDaJanela>
  )
}
