/*
 * Builds the labelled controls that edit one object, turning what is typed into a partial change
 * for the caller's `mudar`. Nothing is stored here, so each control shows whatever the caller
 * passes back.
 */
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'

interface PropsDasLinhas {
  label: string
  itens: readonly string[]
  mudar: (itens: string[]) => void
  hint?: string
}

/**
 * The box has one row more than the list, between 3 and this limit: no items give 3 rows, 5 give
 * 6, 20 give 12.
 */
const MAXIMO_DE_LINHAS = 12

/** Uma lista de textos, um por linha; as linhas em branco saem ao salvar (`semLinhasVazias`). */
export const CampoDeLinhas = ({ label, itens, mudar, hint = 'Um por linha.' }: PropsDasLinhas) => (
  <CampoForm label={label} hint={hint}>
    <CaixaDeTexto
      rows={Math.min(MAXIMO_DE_LINHAS, Math.max(3, itens.length + 1))}
      value={itens.join('\n')}
      aoMudar={texto => mudar(texto ? texto.split('\n') : [])}
    />
  </CampoForm>
)

export const semLinhasVazias = (linhas: readonly string[]): string[] =>
  linhas.map(linha => linha.trim()).filter(Boolean)

/**
 * The names of the fields of `T` whose type fits `V`, which is what ties each control to fields it
 * can edit.
 */
type Chaves<T, V> = { [K in keyof T]-?: T[K] extends V ? K : never }[keyof T]

/** Os controles de um item de lista, cada um pelo nome do seu campo. */
export function camposDoItem<T extends object>(item: T, mudar: (mudanca: Partial<T>) => void) {
  const trocar = (campo: keyof T, valor: unknown) => mudar({ [campo]: valor } as Partial<T>)
  return {
    texto: (label: string, campo: Chaves<T, string>, className?: string) => (
      <CampoForm label={label} className={className}>
        <CampoTexto value={String(item[campo])} aoMudar={texto => trocar(campo, texto)} />
      </CampoForm>
    ),
    // An emptied box becomes null, '0' stays 0 because the test is on the text, and '-3' is raised
    // to 0.
    numero: (label: string, campo: Chaves<T, number | null>) => (
      <CampoForm label={label}>
        <CampoTexto
          type="number"
          min={0}
          value={(item[campo] as number | null) ?? ''}
          aoMudar={texto => trocar(campo, texto ? Math.max(0, Number(texto)) : null)}
        />
      </CampoForm>
    ),
    escolha: (label: string, campo: Chaves<T, string>, opcoes: Readonly<Record<string, string>>, vazio?: string) => (
      <CampoForm label={label}>
        <Selecao
          value={String(item[campo])}
          aoEscolher={valor => trocar(campo, valor)}
          opcoes={opcoes}
          {...(vazio !== undefined && { vazio })}
        />
      </CampoForm>
    ),
  }
}
