/*
 * Edits the list of rules that replace the general bands for accounts matching their criteria.
 * `ListaRepetivel` handles adding and the list itself, while `CamposDaRegra` draws one rule and
 * sends partial changes up. Nothing is stored here: the new list goes to the page's draft.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ListaRepetivel } from '@/data/ui/formulario/ListaRepetivel'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { CAMPO_INTEIRO } from '@/data/ui/formulario/secoes'
import type { RegraDeAlcada } from '../alcadas'
import { Criterios, Faixas } from './campos'
import { validarRegra } from './rascunhoDasAlcadas'

/**
 * Giving a text to all three criteria makes each one optional; a criterion left on its text is
 * held as null.
 */
const QUALQUER = { tipo: 'Pagamentos e compras', empresaId: 'Qualquer', centroCustoId: 'Qualquer' }

function CamposDaRegra({ regra, mudar }: { regra: RegraDeAlcada; mudar: (mudanca: Partial<RegraDeAlcada>) => void }) {
  // The same check that `temProblema` runs before saving, so what blocks the save is already
  // written under the rule.
  const problemas = validarRegra(regra)
  return (
    <>
      <CampoForm label="Nome da regra">
        <CampoTexto maxLength={80} value={regra.nome} aoMudar={nome => mudar({ nome })} />
      </CampoForm>
      <Criterios valor={regra} mudar={mudar} vazios={QUALQUER} />
      <div className={CAMPO_INTEIRO}>
        <Faixas faixas={regra.alcadas} mudar={alcadas => mudar({ alcadas })} />
      </div>
      {problemas.length > 0 && (
        <NotaDoFormulario tom="erro" className={CAMPO_INTEIRO}>
          {problemas.join(' ')}
        </NotaDoFormulario>
      )}
    </>
  )
}

/**
 * A new rule starts with no name, criterion or band, so its messages show as soon as it is added
 * and the page can't be saved until they are solved.
 */
export const RegrasEspecificas = ({
  regras,
  mudar,
}: {
  regras: RegraDeAlcada[]
  mudar: (novas: RegraDeAlcada[]) => void
}) => (
  <ListaRepetivel<RegraDeAlcada>
    itens={regras}
    mudar={mudar}
    novo={() => ({ id: novoId(), nome: '', tipo: null, empresaId: null, centroCustoId: null, alcadas: [] })}
    rotuloDeAdicionar="Acrescentar regra"
    vazio="Nenhuma regra: as faixas gerais valem para tudo."
    minimo="11rem"
    titulo={({ nome }, posicao) => nome || `Regra ${posicao}`}
    campos={(regra, mudarRegra) => <CamposDaRegra regra={regra} mudar={mudarRegra} />}
  />
)
