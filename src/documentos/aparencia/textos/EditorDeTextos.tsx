/*
 * Draws the editing screen of one paper: its texts in one column, and in the other the
 * placeholders it fills in and the ordered list of its parts. No draft is held here; values come
 * from edicao, and changes go back through mudarTexto and mudarCorpo. In the body, ordem mixes the
 * ids of declared sections and of the user's blocks, ocultas lists the hidden ids, and blocos
 * holds the content of the user's blocks. Each row looks its id up in both sources, so the
 * handlers have to keep ordem and blocos in step.
 */
import { ArrowDown, ArrowUp, Eye, EyeOff } from 'lucide-react'
import { type BlocoLivre, MAXIMO_DE_BLOCOS } from '@/data/papel/corpo'
import { DECLARACOES, type DeclaracaoDeTexto, type SecaoDoCorpo } from '@/data/papel/declaracoes'
import { juntarClasses } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoRemover, CartaoDeLinha } from '@/data/ui/formulario/linhas'
import { SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import type { AssinaturaSalva } from '../faixa/novosElementos'
import { NOMES_DOS_BLOCOS, novoBlocoLivre } from './blocosLivres'
import { CamposDoBloco } from './CamposDoBloco'
import type { EdicaoDosTextos } from './useTextosDoPapel'

/**
 * Applies to a declared text that sets no max of its own.
 */
const MAXIMO_DO_TEXTO = 500

interface PropsDoTexto {
  texto: DeclaracaoDeTexto
  escrito: string | undefined
  aoMudar: (texto: string) => void
}

/**
 * Shows the written text, or the default when nothing was written. Once the two differ, the hint
 * quotes the default and offers a button that writes it back through aoMudar, like any other edit.
 */
function CampoDoTexto({
  texto: { chave, rotulo, padrao, multilinha, max = MAXIMO_DO_TEXTO },
  escrito,
  aoMudar,
}: PropsDoTexto) {
  // Falls back on undefined or null, not on an empty text, so a field the user has cleared stays
  // cleared instead of filling up with the default again.
  const valor = escrito ?? padrao
  const Campo = multilinha ? CaixaDeTexto : CampoTexto
  return (
    <CampoForm
      label={rotulo}
      hint={
        valor !== padrao && (
          <>
            De fábrica: “{padrao}”{' '}
            <button
              type="button"
              className="font-medium text-marca-700 hover:underline"
              onClick={() => aoMudar(padrao)}
            >
              Voltar a este
            </button>
          </>
        )
      }
    >
      <Campo key={chave} maxLength={max} value={valor} aoMudar={aoMudar} />
    </CampoForm>
  )
}

interface PropsDoItem {
  /**
   * A row stands for either a declared section or a block of the user's; the one that does not
   * apply arrives as undefined.
   */
  secao: SecaoDoCorpo | undefined
  bloco: BlocoLivre | undefined
  oculta: boolean
  primeiro: boolean
  ultimo: boolean
  aoAndar: (passo: -1 | 1) => void
  aoEsconder: () => void
  aoRemover: () => void
  aoMudarBloco: (bloco: BlocoLivre) => void
  blocos: readonly BlocoLivre[]
  assinaturas: readonly AssinaturaSalva[]
}

/**
 * One row of the list. A section can be hidden unless it is marked fixa, but it can't be removed,
 * because it belongs to the paper; a user's block can be removed but has no hide button.
 */
function ItemDoCorpo(props: PropsDoItem) {
  const { secao, bloco, oculta, primeiro, ultimo, aoAndar, aoEsconder, aoRemover, aoMudarBloco } = props
  const nome = secao?.rotulo ?? (bloco ? NOMES_DOS_BLOCOS[bloco.tipo] : '')
  return (
    <li>
      <CartaoDeLinha
        titulo={<span className={juntarClasses(oculta && 'text-slate-500 line-through')}>{nome}</span>}
        resumo={bloco && 'Bloco seu'}
        acoes={
          <>
            <BotaoIcone title={`Subir: ${nome}`} disabled={primeiro} onClick={() => aoAndar(-1)}>
              <ArrowUp aria-hidden size={16} />
            </BotaoIcone>
            <BotaoIcone title={`Descer: ${nome}`} disabled={ultimo} onClick={() => aoAndar(1)}>
              <ArrowDown aria-hidden size={16} />
            </BotaoIcone>
            {secao && !secao.fixa && (
              <BotaoIcone title={`${oculta ? 'Mostrar' : 'Esconder'}: ${nome}`} onClick={aoEsconder}>
                {oculta ? <EyeOff aria-hidden size={16} /> : <Eye aria-hidden size={16} />}
              </BotaoIcone>
            )}
            {bloco && <BotaoRemover onClick={aoRemover} />}
          </>
        }
      >
        {bloco && bloco.tipo !== 'quebra' && (
          <CamposDoBloco bloco={bloco} aoMudar={aoMudarBloco} blocos={props.blocos} assinaturas={props.assinaturas} />
        )}
      </CartaoDeLinha>
    </li>
  )
}

interface Props {
  papel: string
  edicao: EdicaoDosTextos
  assinaturas: readonly AssinaturaSalva[]
}

/** As palavras de um papel, e a ordem das partes dele. */
export function EditorDeTextos({ papel, edicao, assinaturas }: Props) {
  const notify = useToast()
  // The paper must have an entry in DECLARACOES: the assertion only quiets the type checker, and
  // destructuring a missing entry would throw.
  const { textos, secoes, variaveis } = DECLARACOES[papel]!
  const { corpo, mudarCorpo, mudarTexto } = edicao
  const { ordem, ocultas, blocos } = corpo

  // Takes the id out and puts it back one place away. With ordem a, b, c, moving b by 1 leaves a,
  // c and inserts at 1 + 1 = 2, giving a, c, b; moving it by -1 inserts at 0, giving b, a, c. The
  // first row's up button is disabled because 0 - 1 = -1 would make splice count from the end of
  // the list.
  const andar = (id: string, passo: -1 | 1) =>
    mudarCorpo(atual => {
      const nova = atual.ordem.filter(outro => outro !== id)
      nova.splice(atual.ordem.indexOf(id) + passo, 0, id)
      return { ...atual, ordem: nova }
    })
  // Toggles the id in ocultas and leaves ordem alone, so a part shown again comes back in the
  // place it had.
  const esconder = (id: string) =>
    mudarCorpo(atual => ({
      ...atual,
      ocultas: atual.ocultas.includes(id) ? atual.ocultas.filter(outra => outra !== id) : [...atual.ocultas, id],
    }))
  // The id leaves both lists in one update. Left in ordem alone, it would still be drawn as a row,
  // with neither name nor fields.
  const remover = (id: string) =>
    mudarCorpo(atual => ({
      ...atual,
      ordem: atual.ordem.filter(outro => outro !== id),
      blocos: atual.blocos.filter(bloco => bloco.id !== id),
    }))
  const acrescentar = (tipo: BlocoLivre['tipo']) => {
    // Counts the user's blocks, not the declared sections. At the limit nothing is created and the
    // notice says why.
    if (blocos.length >= MAXIMO_DE_BLOCOS)
      return notify(`Um papel leva até ${MAXIMO_DE_BLOCOS} blocos seus. Remova algum antes.`, 'error')
    // Created outside the updater, so that the same id goes into ordem and blocos, and running the
    // updater again would add this same block rather than another one. The new block goes in at
    // the end, to be moved from there.
    const bloco = novoBlocoLivre(tipo)
    mudarCorpo(atual => ({ ...atual, ordem: [...atual.ordem, bloco.id], blocos: [...atual.blocos, bloco] }))
  }

  return (
    <div className="grid items-start gap-6 lg:grid-cols-2">
      <div className="flex min-w-0 flex-col gap-4">
        {textos.map(texto => (
          <CampoDoTexto
            key={texto.chave}
            texto={texto}
            escrito={edicao.textos[texto.chave]}
            aoMudar={novo => mudarTexto(texto.chave, novo)}
          />
        ))}
      </div>
      <div className="flex min-w-0 flex-col gap-5">
        {Object.keys(variaveis).length > 0 && (
          <SubsecaoDoFormulario titulo="O que o papel preenche" className="border-t-0 pt-0">
            <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-3 gap-y-1 text-sm">
              {Object.entries(variaveis).map(([nome, oQue]) => (
                <div key={nome} className="contents">
                  <dt className="font-mono text-xs leading-5 text-slate-900">{`{{${nome}}}`}</dt>
                  <dd className="text-slate-600">{oQue}</dd>
                </div>
              ))}
            </dl>
          </SubsecaoDoFormulario>
        )}
        {secoes.length > 0 && (
          <SubsecaoDoFormulario
            titulo="Partes do papel"
            descricao="Na ordem em que saem. Entre elas cabem blocos seus."
            acoes={
              <MenuDeAcoes
                rotulo="Acrescentar bloco"
                itens={(Object.keys(NOMES_DOS_BLOCOS) as BlocoLivre['tipo'][]).map(tipo => ({
                  id: tipo,
                  rotulo: NOMES_DOS_BLOCOS[tipo],
                  aoClicar: () => acrescentar(tipo),
                }))}
              />
            }
          >
            <ol className="flex flex-col gap-2">
              {ordem.map((id, i) => (
                <ItemDoCorpo
                  key={id}
                  secao={secoes.find(secao => secao.id === id)}
                  bloco={blocos.find(bloco => bloco.id === id)}
                  oculta={ocultas.includes(id)}
                  primeiro={i === 0}
                  ultimo={i === ordem.length - 1}
                  blocos={blocos}
                  assinaturas={assinaturas}
                  aoAndar={passo => andar(id, passo)}
                  aoEsconder={() => esconder(id)}
                  aoRemover={() => remover(id)}
                  aoMudarBloco={novo =>
                    mudarCorpo(atual => ({
                      ...atual,
                      blocos: atual.blocos.map(bloco => (bloco.id === id ? novo : bloco)),
                    }))
                  }
                />
              ))}
            </ol>
          </SubsecaoDoFormulario>
        )}
      </div>
    </div>
  )
}
