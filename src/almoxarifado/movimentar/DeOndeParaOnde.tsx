/*
 * Chooses the stockroom a document acts on and, for a transfer, the one that receives the goods.
 * Both values live in the parent form and go back through `trocar`; the state here just tells
 * whether the window for a new stockroom is open. A stockroom created in that window is
 * immediately set as the destination.
 */
import { useState } from 'react'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useAuth } from '@/sessao/contexto'
import type { LocalDoAlmoxarifado, TipoDeMovimentoDoAlmoxarifado } from '../tiposDoMaterial'
import { type FormularioDoDocumento, tiraDoEstoque } from './documentoDoFormulario'
import { JanelaDoAlmoxarifado, podeCadastrarAlmoxarifado } from './JanelaDoAlmoxarifado'

/**
 * Narrowed to the two fields used here, so the component cannot read or change the rest of the
 * form.
 */
type Lugares = Pick<FormularioDoDocumento, 'localId' | 'localDestinoId'>

interface Props {
  tipo: TipoDeMovimentoDoAlmoxarifado
  locais: readonly LocalDoAlmoxarifado[]
  form: Lugares
  erro: ErrosPorCampo['localDestinoId']
  /** O lugar é o do pedido que se atende. */
  travado: boolean
  /**
   * Takes just the field that changed; the parent must merge it into the form rather than replace
   * the form with it.
   */
  trocar: (mudanca: Partial<Lugares>) => void
}

/** De que almoxarifado sai ou entra, e para qual vai o que se transfere. */
export function DeOndeParaOnde({ tipo, locais, form, erro, travado, trocar }: Props) {
  const { ator } = useAuth()
  const [cadastrando, setCadastrando] = useState(false)
  const { localId } = form
  // Serves both selects. The destination list drops the current origin: with A, B and C registered
  // and A as origin, it offers B and C.
  const escolhaDoLocal = locais.map(({ id, nome }) => ({ id, nome }))
  return (
    <>
      <GradeDoFormulario>
        <CampoForm label={tiraDoEstoque(tipo) ? 'Sai de' : 'Almoxarifado'}>
          <Selecao
            value={localId}
            opcoes={escolhaDoLocal}
            disabled={travado}
            aoEscolher={novo => trocar({ localId: novo })}
          />
        </CampoForm>
        {tipo === 'transferencia' && (
          <CampoForm
            label="Vai para"
            required
            error={erro}
            hint={
              podeCadastrarAlmoxarifado(ator) && (
                <button
                  type="button"
                  className="font-medium text-marca-700 underline"
                  onClick={() => setCadastrando(true)}
                >
                  Cadastrar outro almoxarifado
                </button>
              )
            }
          >
            <Selecao
              value={form.localDestinoId}
              vazio="Escolha"
              opcoes={escolhaDoLocal.filter(({ id }) => id !== localId)}
              aoEscolher={localDestinoId => trocar({ localDestinoId })}
            />
          </CampoForm>
        )}
      </GradeDoFormulario>
      {cadastrando && (
        <JanelaDoAlmoxarifado
          locais={locais}
          aoFechar={() => setCadastrando(false)}
          aoCadastrar={localDestinoId => trocar({ localDestinoId })}
        />
      )}
    </>
  )
}
