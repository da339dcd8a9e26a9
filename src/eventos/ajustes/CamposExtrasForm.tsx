/*
 * Draws one control for each extra registration field and reports the answers upwards, keyed by
 * field id. It keeps no state: extras holds the answers, and setExtras receives a function that
 * derives the next set from the previous one. The field type picks the control, and noCadastro
 * changes both that pick and the form in which a number is stored.
 */
import type { RespostaExtra } from '@/cadastro/prestador'
import { juntarClasses } from '@/data/texto/basico'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import type { CampoDeCadastro } from '../tipos'
import { problemaDoExtra } from './cadastroExigido'

type Respostas = Readonly<Record<string, RespostaExtra>>

interface Props {
  /** Os que se mostram: quem chama já tirou os que não são desta pessoa. */
  campos: readonly CampoDeCadastro[]
  extras: Respostas
  setExtras: (mudar: (antes: Respostas) => Respostas) => void
  /** Os que quem chama conta como em falta. */
  faltaId?: Readonly<Record<string, boolean>>
  /** Diz, no campo, por que a resposta não serve. */
  cobrando?: boolean
  /** No celular de quem se cadastra: as opções à vista, e o número guardado como número. */
  noCadastro?: boolean
}

interface PropsDeMarcar {
  marcado: boolean
  aoMarcar: () => void
  children: string
}

/**
 * The explicit button type keeps a tap from submitting a form around it, and aria-pressed tells
 * screen readers what the colour shows.
 */
const BotaoDeResposta = ({ marcado, aoMarcar, children }: PropsDeMarcar) => (
  <button
    type="button"
    aria-pressed={marcado}
    onClick={aoMarcar}
    className={juntarClasses(
      'alvo rounded-md border px-3 text-sm',
      marcado ? 'border-marca-500 bg-marca-50 font-medium text-marca-800' : 'border-slate-300 bg-white',
    )}
  >
    {children}
  </button>
)

/** Os campos que o ambiente acrescentou ao cadastro de quem trabalha por evento. */
export function CamposExtrasForm({ campos, extras, setExtras, faltaId, cobrando, noCadastro = false }: Props) {
  return campos.map(campo => {
    const { id, rotulo, tipo, obrigatorio, ajuda, opcoes = [] } = campo
    const resposta = extras[id]
    // Builds on antes and not on the extras of this render, so two answers given before the next
    // render are both kept.
    const responder = (nova: RespostaExtra) => setExtras(antes => ({ ...antes, [id]: nova }))
    const falta = !!faltaId?.[id]
    // Problems are worked out only while cobrando is on; falta is separate and comes from the
    // caller's own count.
    const erro = cobrando && problemaDoExtra(campo, resposta)
    const nome = (
      <>
        {rotulo}
        {obrigatorio && ' *'}
        {falta && <span className="text-amber-700"> — está faltando</span>}
      </>
    )
    const cor = falta ? 'border-amber-400 bg-amber-50' : undefined
    // A single choice becomes buttons only in noCadastro; elsewhere it falls through to the
    // searchable select below.
    if (tipo === 'simnao' || tipo === 'multipla' || (noCadastro && tipo === 'escolha')) {
      // A missing answer, or one of another type, counts as nothing chosen.
      const escolhidas = Array.isArray(resposta) ? resposta : []
      return (
        <GrupoForm key={id} label={nome} error={erro} hint={ajuda}>
          <div className="flex flex-wrap gap-1.5">
            {tipo === 'simnao'
              ? [true, false].map(sim => (
                  <BotaoDeResposta key={String(sim)} marcado={resposta === sim} aoMarcar={() => responder(sim)}>
                    {sim ? 'Sim' : 'Não'}
                  </BotaoDeResposta>
                ))
              : opcoes.map(opcao => {
                  const marcada = tipo === 'escolha' ? resposta === opcao : escolhidas.includes(opcao)
                  return (
                    <BotaoDeResposta
                      key={opcao}
                      marcado={marcada}
                      aoMarcar={() => {
                        // A single choice is replaced, and tapping it again keeps it. A multiple
                        // choice toggles: from A and B, tapping A leaves B, while tapping C gives
                        // A, B, C in the order tapped.
                        if (tipo === 'escolha') responder(opcao)
                        else responder(marcada ? escolhidas.filter(o => o !== opcao) : [...escolhidas, opcao])
                      }}
                    >
                      {opcao}
                    </BotaoDeResposta>
                  )
                })}
          </div>
        </GrupoForm>
      )
    }
    // A stored 12 shows as "12"; a missing, boolean or list answer shows as an empty box.
    const texto = typeof resposta === 'string' || typeof resposta === 'number' ? String(resposta) : ''
    // In noCadastro a typed "12" is stored as the number 12, elsewhere as text. An emptied box
    // stays an empty string, since Number('') would record 0 as an answer.
    return (
      <CampoForm key={id} label={nome} error={erro} hint={ajuda}>
        {tipo === 'escolha' ? (
          <SelecaoComBusca value={texto} vazio="escolha…" opcoes={opcoes} aoEscolher={responder} className={cor} />
        ) : tipo === 'data' ? (
          <CampoData value={texto} aoMudar={responder} />
        ) : noCadastro && tipo === 'paragrafo' ? (
          <CaixaDeTexto rows={3} maxLength={2000} value={texto} aoMudar={responder} />
        ) : (
          <CampoTexto
            type={tipo === 'numero' ? 'number' : 'text'}
            inputMode={tipo === 'numero' ? 'decimal' : undefined}
            maxLength={2000}
            value={texto}
            aoMudar={novo => responder(noCadastro && tipo === 'numero' && novo ? Number(novo) : novo)}
            className={cor}
          />
        )}
      </CampoForm>
    )
  })
}
