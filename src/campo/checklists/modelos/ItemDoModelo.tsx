/*
 * Draws one item of a checklist model as a row that unfolds into its fields. The row keeps neither
 * the item nor whether it is open: changes go up as partial items through mudar, and moving,
 * copying and removing are callbacks to the parent that owns the list. Which fields appear depends
 * on the answer type, and changing the type passes the item through lerItem so that its rules fit.
 * The exception is the number limits, whose typed text is held locally while only the parsed value
 * goes up.
 */
import { ArrowDown, ArrowUp, ChevronDown, Copy, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { comVirgula } from '@/data/texto/numeros'
import { CampoForm, comoCampo } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { PropsDoControle } from '@/data/ui/formulario/controle'
import { BotaoAdicionar, BotaoRemover, LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { type ItemDoChecklist, lerItem, numeroDoCampo, type RegraDaFoto, type TipoDoItem } from '../checklistMotor'

/**
 * Used both for the type selector and for the summary in the folded row, so a type missing here
 * would also lose its label there.
 */
const TIPOS: readonly { id: TipoDoItem; nome: string }[] = [
  { id: 'conforme', nome: 'Em ordem / com problema' },
  { id: 'simnao', nome: 'Sim ou não' },
  { id: 'numero', nome: 'Número' },
  { id: 'escolha', nome: 'Escolha' },
  { id: 'texto', nome: 'Texto' },
  { id: 'foto', nome: 'Só foto' },
]

/**
 * The Record type makes the compiler demand a label for each photo rule, so a new rule cannot be
 * left out of the selector.
 */
const FOTOS: Readonly<Record<RegraDaFoto, string>> = {
  sempre: 'Sempre',
  'se-nao-conforme': 'Quando houver problema',
  opcional: 'Se quiser',
}

/**
 * The ids are strings because the selector works with strings; Campos turns the weight into one
 * with String and the choice back with Number.
 */
const PESOS = [1, 2, 3, 4, 5].map(peso => ({ id: String(peso), nome: peso === 1 ? '1 (normal)' : String(peso) }))

interface PropsDosCampos {
  item: ItemDoChecklist
  /**
   * Takes only the fields that change; the parent merges them into the item.
   */
  mudar: (mudanca: Partial<ItemDoChecklist>) => void
}

interface PropsDoLimite extends PropsDoControle {
  /**
   * Null when the item has no limit on this side.
   */
  valor: number | null
  aoMudar: (valor: number | null) => void
}

/**
 * Keeps the text as typed next to the parsed limit. If the field showed the parsed number, a
 * half-typed value such as "2," would be rewritten under the cursor before the decimals were in.
 */
const CampoDeLimite = comoCampo(function CampoDeLimite({ valor, aoMudar, ...resto }: PropsDoLimite) {
  // Read from valor only when the field mounts. A later change of valor from outside does not
  // alter the text shown.
  const [texto, setTexto] = useState(() => comVirgula(valor))
  return (
    <CampoTexto
      {...resto}
      inputMode="decimal"
      value={texto}
      aoMudar={novo => {
        setTexto(novo)
        aoMudar(numeroDoCampo(novo))
      }}
    />
  )
})

/**
 * The two limits are independent, and each edit sends only its own side. Nothing here compares
 * them, so "De" may be above "Até" while the user is still typing.
 */
const Numeros = ({ item: { nome, min, max, unidade }, mudar }: PropsDosCampos) => (
  <>
    <CampoForm label="De" hint="Abaixo disto é problema.">
      <CampoDeLimite valor={min} aoMudar={novo => mudar({ min: novo })} aria-label={`Menor valor de ${nome}`} />
    </CampoForm>
    <CampoForm label="Até" hint="Acima disto é problema.">
      <CampoDeLimite valor={max} aoMudar={novo => mudar({ max: novo })} aria-label={`Maior valor de ${nome}`} />
    </CampoForm>
    <CampoForm label="Unidade">
      <CampoTexto maxLength={20} value={unidade} aoMudar={nova => mudar({ unidade: nova })} />
    </CampoForm>
  </>
)

/**
 * Edits the answers of a choice item, always sending up a new array. Rows are keyed by position
 * because options have no id, and keying by their text would remount the input and lose focus at
 * each letter. The add button disappears at 12 options, and a new one starts empty and marked as
 * in order.
 */
const Opcoes = ({ item: { opcoes }, mudar }: PropsDosCampos) => (
  <div className={juntarClasses(CAMPO_INTEIRO, 'flex flex-col gap-2')}>
    <p className="text-sm font-medium text-slate-700">Opções</p>
    {opcoes.map((opcao, i) => (
      <div key={i} className="flex items-center gap-2">
        <CampoTexto
          maxLength={80}
          aria-label={`Opção ${i + 1}`}
          value={opcao.texto}
          aoMudar={texto => mudar({ opcoes: opcoes.with(i, { ...opcao, texto }) })}
        />
        <LinhaDeMarcar checked={opcao.boa} aoMudar={boa => mudar({ opcoes: opcoes.with(i, { ...opcao, boa }) })}>
          Em ordem
        </LinhaDeMarcar>
        <BotaoRemover onClick={() => mudar({ opcoes: opcoes.toSpliced(i, 1) })} />
      </div>
    ))}
    {opcoes.length < 12 && (
      <BotaoAdicionar onClick={() => mudar({ opcoes: [...opcoes, { texto: '', boa: true }] })}>Opção</BotaoAdicionar>
    )}
  </div>
)

/**
 * Changing the type runs the whole item through lerItem and then puts the name back exactly as
 * typed. Some fields depend on the type: a photo item offers neither the photo rule nor
 * "Obrigatório", and "Pode não se aplicar" is also left out for text. The name takes the focus
 * when it is still empty, so a newly added item can be typed into at once.
 */
function Campos({ item, mudar }: PropsDosCampos) {
  const { tipo } = item
  return (
    <GradeDoFormulario minimo="12rem">
      <CampoForm label="O que conferir" className={CAMPO_INTEIRO}>
        <CampoTexto autoFocus={!item.nome} maxLength={200} value={item.nome} aoMudar={nome => mudar({ nome })} />
      </CampoForm>
      <CampoForm label="Como se responde">
        <Selecao
          value={tipo}
          opcoes={TIPOS}
          // Cada espécie tem as suas regras: a leitura as põe de acordo.
          aoEscolher={novo => mudar({ ...lerItem({ ...item, tipo: novo }), nome: item.nome })}
        />
      </CampoForm>
      <CampoForm label="Área">
        <CampoTexto maxLength={80} value={item.secao} aoMudar={secao => mudar({ secao })} placeholder="Portaria" />
      </CampoForm>
      {tipo === 'simnao' && (
        <CampoForm label="A resposta boa é">
          <Selecao
            value={item.respostaBoa}
            opcoes={{ sim: 'Sim', nao: 'Não' }}
            aoEscolher={respostaBoa => mudar({ respostaBoa })}
          />
        </CampoForm>
      )}
      {tipo === 'numero' && <Numeros item={item} mudar={mudar} />}
      {tipo === 'escolha' && <Opcoes item={item} mudar={mudar} />}
      {tipo !== 'foto' && (
        <CampoForm label="Foto">
          <Selecao value={item.foto} opcoes={FOTOS} aoEscolher={foto => mudar({ foto })} />
        </CampoForm>
      )}
      <CampoForm label="Peso na nota">
        <Selecao value={String(item.peso)} opcoes={PESOS} aoEscolher={peso => mudar({ peso: Number(peso) })} />
      </CampoForm>
      <CampoForm label="Ajuda para quem preenche" className={CAMPO_INTEIRO}>
        <CampoTexto maxLength={300} value={item.ajuda} aoMudar={ajuda => mudar({ ajuda })} />
      </CampoForm>
      <div className={CAMPO_INTEIRO}>
        <LinhaDeMarcar
          checked={item.critico}
          aoMudar={critico => mudar({ critico })}
          detalhe="Se falhar, reprova o checklist e avisa a central."
        >
          Item crítico
        </LinhaDeMarcar>
        {tipo !== 'foto' && (
          <LinhaDeMarcar checked={item.obrigatorio} aoMudar={obrigatorio => mudar({ obrigatorio })}>
            Obrigatório
          </LinhaDeMarcar>
        )}
        {tipo !== 'foto' && tipo !== 'texto' && (
          <LinhaDeMarcar checked={item.permiteNA} aoMudar={permiteNA => mudar({ permiteNA })}>
            Pode não se aplicar
          </LinhaDeMarcar>
        )}
      </div>
    </GradeDoFormulario>
  )
}

interface Props extends PropsDosCampos {
  /**
   * Counted from zero. It disables the up button on the first row and numbers items without a
   * name.
   */
  posicao: number
  ultimo: boolean
  /**
   * Decided by the parent, which keeps a single row open at a time.
   */
  aberto: boolean
  aoAbrir: () => void
  /**
   * -1 moves the item up and 1 moves it down. The parent does not check the bounds, so the
   * disabled buttons at both ends are what keeps the move inside the list.
   */
  aoMover: (passo: -1 | 1) => void
  aoCopiar: () => void
  aoTirar: () => void
}

/** Um item do modelo: uma linha que se abre para mudar o resto. */
export function ItemDoModelo({ item, mudar, posicao, ultimo, aberto, aoAbrir, aoMover, aoCopiar, aoTirar }: Props) {
  // An unnamed item at position 0 shows as "Item 1". The same text goes into the button titles,
  // which keeps the buttons of different rows apart for screen readers and tests.
  const nome = item.nome || `Item ${posicao + 1}`
  // Empty and false parts are filtered out before joining, so a critical number item in the area
  // Portaria reads "Portaria · Número · crítico", and the same item without an area starts at
  // "Número".
  const resumo = [item.secao, TIPOS.find(({ id }) => id === item.tipo)?.nome, item.critico && 'crítico']
  // On small screens the move and copy buttons are hidden and only the remove button stays. The
  // fields are mounted only while the row is open, so folding it discards their local state, and
  // the limits are formatted again from the stored values when it reopens.
  return (
    <li className="rounded-lg border border-slate-200 bg-white">
      <div className="flex items-center gap-1 rounded-lg bg-slate-50 pr-1.5">
        <button
          type="button"
          aria-expanded={aberto}
          onClick={aoAbrir}
          className="flex min-w-0 flex-1 items-center gap-2 rounded-l-lg px-3 py-2 text-left"
        >
          <ChevronDown
            aria-hidden
            size={16}
            className={juntarClasses('shrink-0 text-slate-500 transition-transform', !aberto && '-rotate-90')}
          />
          <span className="min-w-0">
            <span className="block truncate text-sm font-medium text-slate-900">{nome}</span>
            <span className="block truncate text-xs text-slate-600">{resumo.filter(Boolean).join(' · ')}</span>
          </span>
        </button>
        <span className="flex shrink-0 max-sm:hidden">
          <BotaoIcone title={`Subir: ${nome}`} disabled={posicao === 0} onClick={() => aoMover(-1)}>
            <ArrowUp aria-hidden size={16} />
          </BotaoIcone>
          <BotaoIcone title={`Descer: ${nome}`} disabled={ultimo} onClick={() => aoMover(1)}>
            <ArrowDown aria-hidden size={16} />
          </BotaoIcone>
          <BotaoIcone title={`Copiar: ${nome}`} onClick={aoCopiar}>
            <Copy aria-hidden size={16} />
          </BotaoIcone>
        </span>
        <BotaoIcone title={`Tirar: ${nome}`} onClick={aoTirar}>
          <Trash2 aria-hidden size={16} />
        </BotaoIcone>
      </div>
      {aberto && (
        <div className="border-t border-slate-200 p-3">
          <Campos item={item} mudar={mudar} />
        </div>
      )}
    </li>
  )
}
