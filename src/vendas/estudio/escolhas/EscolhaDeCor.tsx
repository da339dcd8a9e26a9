/*
 * Draws a row of round swatches to choose a colour: the theme's named colours, a free one from the
 * browser's picker and, if the parent allows it, none. It keeps no state: valor decides which
 * swatch is marked, and a click reports the new value upwards. A named colour is reported by its
 * name, so it can follow the theme, while the picker reports a fixed hex value.
 */
import { Palette } from 'lucide-react'
import { juntarClasses } from '@/data/texto/basico'
import { ehCorDaMarca } from '@/data/ui/cor'
import { GrupoForm } from '@/data/ui/formulario/CampoForm'
import { corDoTema } from '../../apresentacao/cores'
import type { CorDoDeck, NomeDeCor, TemaResolvido } from '../../apresentacao/tipos'

/**
 * A name without an entry here is shown as it is. 'tema' has a label but is not in the default
 * list, so it appears just where the parent passes it in nomes.
 */
const ROTULOS: Partial<Record<string, string>> = {
  prim: 'Principal',
  acento: 'Destaque',
  texto: 'Texto',
  texto2: 'Texto claro',
  sup: 'Superfície',
  claro: 'Branco',
  escuro: 'Escuro',
  tema: 'Do tema',
}

const DE_SEMPRE: readonly NomeDeCor[] = ['prim', 'acento', 'texto', 'texto2', 'sup', 'claro', 'escuro']
/**
 * The browser's colour input needs a full hex value, so this is where the picker starts while
 * valor is null or a theme name.
 */
const PARTIDA = '#4f46e5'

/**
 * The same ring marks the choice on each kind of swatch, including the one for no colour.
 */
const pastilha = (escolhida: boolean) =>
  juntarClasses(
    'relative grid size-8 shrink-0 place-items-center rounded-full border border-slate-300 max-sm:size-10',
    escolhida && 'ring-2 ring-marca-600 ring-offset-2',
  )

interface Props {
  rotulo: string
  valor: CorDoDeck | null
  aoMudar: (cor: CorDoDeck) => void
  tema: TemaResolvido
  nomes?: readonly NomeDeCor[]
  /** Deixa ficar sem cor nenhuma. */
  aoTirar?: () => void
}

/** Uma cor do tema, que acompanha as trocas dele, ou outra qualquer. */
export function EscolhaDeCor({ rotulo, valor, aoMudar, tema, nomes = DE_SEMPRE, aoTirar }: Props) {
  // Tells a free colour from a theme name or null. When true, the last swatch is painted with
  // valor and the picker starts from it; otherwise the palette icon and the starting colour take
  // its place.
  const outra = ehCorDaMarca(valor)
  return (
    <GrupoForm label={rotulo}>
      <div className="flex flex-wrap items-center gap-2">
        {aoTirar && (
          <button
            type="button"
            title="Sem cor"
            aria-label="Sem cor"
            aria-pressed={valor === null}
            onClick={aoTirar}
            className={juntarClasses(
              pastilha(valor === null),
              'bg-[linear-gradient(135deg,#fff_47%,#dc2626_47%,#dc2626_53%,#fff_53%)]',
            )}
          />
        )}
        {nomes.map(nome => (
          <button
            key={nome}
            type="button"
            title={ROTULOS[nome] ?? nome}
            aria-label={ROTULOS[nome] ?? nome}
            aria-pressed={valor === nome}
            onClick={() => aoMudar(nome)}
            className={pastilha(valor === nome)}
            style={{ background: corDoTema(nome, tema) }}
          />
        ))}
        <label
          title="Outra cor"
          className={juntarClasses(pastilha(outra), 'cursor-pointer text-slate-600 focus-within:outline-2')}
          style={{ background: outra ? valor : undefined }}
        >
          {!outra && <Palette aria-hidden size={16} />}
          <input
            type="color"
            aria-label="Outra cor"
            value={outra ? valor : PARTIDA}
            onChange={({ target }) => aoMudar(target.value)}
            className="absolute inset-0 size-full cursor-pointer opacity-0"
          />
        </label>
      </div>
    </GrupoForm>
  )
}
