/*
 * Asks the AI for a draft from the seller's notes and lets the seller choose what to keep. The
 * notes, typed or dictated, go to a server function with a summary of the proposal, and the answer
 * lands in local state. The opening can then be edited, and each text ticked or unticked. Only the
 * apply button hands the choice to the parent through aoAplicar, so closing the window leaves the
 * proposal as it was.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { Mic, MicOff } from 'lucide-react'
import { useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { idDaApresentacaoDaEmpresa } from '../../apresentacao/resolverApresentacao'
import { PreviaDoBloco } from '../../modelos/textos/editores'
import { blocoDoTexto } from '../blocos'
import { valoresDosCampos } from '../campos'
import { BLOCOS_DA_IA, type RascunhoDaIa } from '../rascunhoDaIa'
import type { FormularioDaProposta } from '../salvarProposta'
import { juntarDitado, useDitado } from './useDitado'
import type { FontesDaProposta, PropostaMontada } from './useFontesDaProposta'

/**
 * The module appears only as a type, which TypeScript erases, so the server code is not imported
 * here. The string is what picks the function at run time.
 */
const pedirRascunho = noServidor<typeof import('../servidor/rascunhoDaProposta.funcao')>('rascunhoDaProposta')

interface Props {
  form: FormularioDaProposta
  montada: PropostaMontada
  fontes: FontesDaProposta
  /**
   * Gets the opening and the ticked texts on every call; the template ids come along only when
   * their checkbox is ticked.
   */
  aoAplicar: (escolhido: Partial<RascunhoDaIa>) => void
  aoFechar: () => void
}

/** Das anotações de quem vende, uma frase de abertura e alguns textos. Nada se grava aqui. */
export function JanelaDoRascunhoDaIa({ form, montada, fontes, aoAplicar, aoFechar }: Props) {
  const [notas, setNotas] = useState('')
  const [rascunho, setRascunho] = useState<RascunhoDaIa | null>(null)
  // An editable copy of the opening. The draft itself stays as it was received, and aplicar reads
  // this copy.
  const [abertura, setAbertura] = useState('')
  const [escolhidos, setEscolhidos] = useState<readonly string[]>([])
  const [comModelos, setComModelos] = useState(false)
  const [ocupado, setOcupado] = useState(false)
  const [erro, setErro] = useState('')
  const { ouve, ouvindo, alternar } = useDitado({
    // Uses the updater form so that dictated speech joins the notes as they are at that moment,
    // not as they were when the callback was created.
    aoDitar: dito => setNotas(atuais => juntarDitado(atuais, dito)),
    aoFalhar: setErro,
  })
  const { dados, marca } = montada
  const { textosGuardados, modelosDeApresentacao } = fontes

  // With no draft yet, both ids are undefined and everything derived from them comes out empty.
  const { modeloTextoId, modeloApresentacaoId } = rascunho ?? {}
  // An id that was not suggested leaves its key out altogether, instead of sending it with an
  // undefined value.
  const modelosSugeridos = {
    ...(modeloTextoId && { modeloTextoId }),
    ...(modeloApresentacaoId && { modeloApresentacaoId }),
  }
  // Names are looked up in the loaded lists. When neither id matches, the list is empty and the
  // checkbox is not shown, so comModelos stays false and no template id is applied.
  const nomesSugeridos = [
    ...textosGuardados.filter(({ id }) => id === modeloTextoId),
    ...modelosDeApresentacao.filter(({ id }) => id === modeloApresentacaoId),
  ].map(({ nome }) => nome)

  // Clears the previous draft, ticks and error before asking, so choices made for one answer
  // cannot carry over to the next. The notes are kept, which lets the seller adjust them and ask
  // again.
  async function pedir() {
    setOcupado(true)
    setErro('')
    setRascunho(null)
    setEscolhidos([])
    setComModelos(false)
    try {
      // Each position goes as one line of text, built from quantity, role, schedule and shift
      // only: 2, "Porteiro", "12x36" and an empty shift give "2 Porteiro, 12x36", because
      // filter(Boolean) drops the empty part. Blocks hidden in this proposal are not offered, and
      // the others carry their current text. Among the saved texts only those of type 'modelo' go,
      // and the company's own presentation is left out of the templates.
      const resposta = await pedirRascunho({
        notas,
        contexto: {
          cliente: dados.clienteNome,
          local: form.local ?? '',
          postos: form.itens.map(({ cargo, quantidade, jornada, turno }) =>
            [`${quantidade} ${cargo}`, jornada, turno].filter(Boolean).join(', '),
          ),
          equipamentos: form.estrutura.map(({ nome }) => nome),
          abertura: form.abertura ?? '',
        },
        blocos: BLOCOS_DA_IA.filter(({ id }) => !dados.ocultos?.includes(id)).map(({ id }) => ({
          id,
          hoje: dados.textos?.[id],
        })),
        modelosTexto: textosGuardados
          .filter(({ tipo }) => tipo === 'modelo')
          .map(({ id, nome, descricao }) => ({ id, nome, descricao })),
        modelosApresentacao: modelosDeApresentacao
          .filter(({ id }) => id !== idDaApresentacaoDaEmpresa)
          .map(({ id, nome }) => ({ id, nome })),
      })
      // A refusal comes back as a normal answer with its reason, not as an exception. The finally
      // below still runs after this return, so the button is released.
      if (!resposta.ok) {
        setErro(resposta.motivo)
        return
      }
      setRascunho(resposta)
      setAbertura(resposta.abertura)
      // Every suggested text starts ticked; the seller unticks what is not wanted.
      setEscolhidos(Object.keys(resposta.textos))
    } catch (falha) {
      // Reached when the call throws. An error with an empty message ends as "erro desconhecido"
      // rather than a blank after the colon.
      setErro(`Não consegui falar com a IA: ${(falha as Error).message || 'erro desconhecido'}.`)
    } finally {
      // Runs on success, refusal and exception alike; without it the buttons would stay disabled
      // after a failure.
      setOcupado(false)
    }
  }

  // A newly ticked id goes to the end of the list. That order has no effect, since aplicar walks
  // the draft's texts and uses this list only to test membership.
  const alternarBloco = (id: string) =>
    setEscolhidos(escolhidos.includes(id) ? escolhidos.filter(outro => outro !== id) : [...escolhidos, id])

  // Keeps the draft's own order of texts: with texts a, b and c, and b unticked, the result holds
  // a and c. Spreading false adds nothing, so without the checkbox the template keys are absent.
  const aplicar = () =>
    aoAplicar({
      abertura: abertura.trim(),
      textos: Object.fromEntries(Object.entries(rascunho?.textos ?? {}).filter(([id]) => escolhidos.includes(id))),
      ...(comModelos && modelosSugeridos),
    })

  // Asking needs notes that are not just spaces and no request under way. Applying needs an
  // opening or at least one ticked text; ticking the templates alone does not enable it.
  return (
    <Janela
      open
      size="lg"
      title="Rascunho da IA"
      subtitulo="Conte o que ouviu deste cliente. Salários e custos não saem daqui."
      aoFechar={aoFechar}
      footer={
        <>
          <BotaoCancelar />
          <Botao
            variante={rascunho ? 'secundario' : 'primario'}
            disabled={ocupado || !notas.trim()}
            onClick={() => void pedir()}
          >
            {ocupado ? 'Escrevendo…' : rascunho ? 'Pedir outro' : 'Pedir o rascunho'}
          </Botao>
          {rascunho && (
            <Botao disabled={ocupado || (!abertura.trim() && !escolhidos.length)} onClick={aplicar}>
              Usar na proposta
            </Botao>
          )}
        </>
      }
    >
      <div className="flex flex-col gap-4">
        <CampoForm label="Anotações">
          <CaixaDeTexto
            rows={5}
            value={notas}
            aoMudar={setNotas}
            placeholder="Ex.: A síndica reclamou que a portaria fica vazia na troca de turno."
          />
        </CampoForm>
        {ouve && (
          <Botao
            variante="secundario"
            className="self-start"
            aria-pressed={ouvindo}
            icone={ouvindo ? <MicOff aria-hidden size={16} /> : <Mic aria-hidden size={16} />}
            onClick={alternar}
          >
            {ouvindo ? 'Parar de ouvir' : 'Ditar'}
          </Botao>
        )}
        {erro && (
          <Aviso gravidade="impede" papel="alert">
            {erro}
          </Aviso>
        )}
        {rascunho && (
          <>
            <CampoForm label="Frase de abertura">
              <CaixaDeTexto value={abertura} aoMudar={setAbertura} />
            </CampoForm>
            {Object.keys(rascunho.textos).length > 0 && (
              <GrupoForm label="Textos a usar">
                <div className="flex flex-col gap-2">
                  {Object.entries(rascunho.textos).map(([id, valor]) => (
                    <div key={id} className="rounded-lg border border-slate-200 p-3 text-sm">
                      <LinhaDeMarcar checked={escolhidos.includes(id)} aoMudar={() => alternarBloco(id)}>
                        {blocoDoTexto(id)?.nome ?? id}
                      </LinhaDeMarcar>
                      <PreviaDoBloco valor={valor} valores={valoresDosCampos(dados, marca)} />
                    </div>
                  ))}
                </div>
              </GrupoForm>
            )}
            {nomesSugeridos.length > 0 && (
              <LinhaDeMarcar checked={comModelos} aoMudar={setComModelos} detalhe={nomesSugeridos.join(' · ')}>
                Usar também os modelos que a IA sugere
              </LinhaDeMarcar>
            )}
          </>
        )}
      </div>
    </Janela>
  )
}
