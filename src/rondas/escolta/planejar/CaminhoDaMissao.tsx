/*
 * Draws the route part of the mission form: origin, checkpoints and destination, each as a
 * LugarNoFormulario card, then the UF of the authorisation and, for a route that crosses into
 * another UF, the date of the notice. It keeps no state of its own: values come from form, and
 * changes go back through the parent's setter. Changes inside a place are merged over the latest
 * form, while flat fields and the checkpoint list go through a shallow patch.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { UFS } from '@/data/endereco/ufs'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoAdicionar, LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { type FormularioDeEscolta, pontoVazio } from '../formularioDaEscolta'
import { LugarNoFormulario } from './LugarNoFormulario'

interface Props {
  form: FormularioDeEscolta
  /**
   * Takes a function from the old form to the new one, not a patch, so a change to one place can
   * build on whatever the form holds by then.
   */
  mudar: (como: (antes: FormularioDeEscolta) => FormularioDeEscolta) => void
}

/** De onde, por onde e para onde. */
export function CaminhoDaMissao({ form, mudar: setForm }: Props) {
  // The merge is one level deep: a patch with pontos replaces the whole array. Adding and removing
  // a checkpoint therefore build the full list from form.pontos first.
  const mudar = (mudanca: Partial<FormularioDeEscolta>) => setForm(antes => ({ ...antes, ...mudanca }))
  return (
    <>
      <LugarNoFormulario
        rotulo="Origem"
        lugar={form.origem}
        aoMudar={mudanca => setForm(antes => ({ ...antes, origem: { ...antes.origem, ...mudanca } }))}
      />
      {form.pontos.map((ponto, i) => {
        // Finds the checkpoint by id in the latest list, not by its position. With ids a, b and c,
        // a change to b still lands on b after a is removed; if b itself is gone, nothing matches
        // and the change is dropped.
        const mudarPonto = (mudanca: Partial<typeof ponto>) =>
          setForm(antes => ({
            ...antes,
            pontos: antes.pontos.map(outro => (outro.id === ponto.id ? { ...outro, ...mudanca } : outro)),
          }))
        // The id as key keeps an open map with its own checkpoint when the numbering shifts:
        // remove the first of three and "Ponto de controle 2" becomes 1. A cleared number input
        // yields NaN, which is stored as 0 for the radius but as null for the minutes, so that 0
        // minutes stays distinct from no estimate.
        return (
          <LugarNoFormulario
            key={ponto.id}
            rotulo={`Ponto de controle ${i + 1}`}
            lugar={ponto}
            aoMudar={mudarPonto}
            aoTirar={() => mudar({ pontos: form.pontos.filter(({ id }) => id !== ponto.id) })}
          >
            <CampoForm label="Conta a passagem até (m)">
              <CampoTexto
                type="number"
                min={50}
                max={5000}
                value={ponto.raioM}
                onChange={({ target }) => mudarPonto({ raioM: target.valueAsNumber || 0 })}
              />
            </CampoForm>
            <CampoForm label="Minutos de viagem até ele">
              <CampoTexto
                type="number"
                min={0}
                value={ponto.previstoMin ?? ''}
                onChange={({ target }) =>
                  mudarPonto({ previstoMin: Number.isNaN(target.valueAsNumber) ? null : target.valueAsNumber })
                }
              />
            </CampoForm>
          </LugarNoFormulario>
        )
      })}
      <BotaoAdicionar onClick={() => mudar({ pontos: [...form.pontos, pontoVazio(novoId(8))] })}>
        Ponto de controle
      </BotaoAdicionar>
      <LugarNoFormulario
        rotulo="Destino"
        lugar={form.destino}
        aoMudar={mudanca => setForm(antes => ({ ...antes, destino: { ...antes.destino, ...mudanca } }))}
      />
      <GradeDoFormulario>
        <CampoForm label="UF da autorização" hint="Onde a missão começa.">
          <Selecao value={form.ufAutorizada} opcoes={UFS} aoEscolher={ufAutorizada => mudar({ ufAutorizada })} />
        </CampoForm>
        {form.interestadual && (
          <CampoForm label="Aviso às autoridades em" hint="PF, PRF e Secretarias de Segurança, 1 dia útil antes.">
            <CampoData
              value={form.avisoInterestadualEm}
              aoMudar={avisoInterestadualEm => mudar({ avisoInterestadualEm })}
            />
          </CampoForm>
        )}
      </GradeDoFormulario>
      <LinhaDeMarcar checked={form.interestadual} aoMudar={interestadual => mudar({ interestadual })}>
        A rota passa para outra UF
      </LinhaDeMarcar>
    </>
  )
}
