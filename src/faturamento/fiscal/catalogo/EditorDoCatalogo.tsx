/*
 * Lays out the catalogue editor: services, municipalities with the query to them, IBS/CBS, the
 * save bar and the window that applies the fiscal base. All sections read and change the same
 * edicao object, which the page creates, so one save bar covers them together. The local state
 * here says just whether the window is open. Values taken from the base enter that same edit and
 * wait for the user to save.
 */
import { useState } from 'react'
import type { Empresa } from '@/cadastro/tipos'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { BarraDeSalvar } from '@/data/ui/formulario/BarraDeSalvar'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import type { ServicosFiscais } from '../tipos'
import { ConsultaAoMunicipio } from './ConsultaAoMunicipio'
import type { ComEdicao } from './campos'
import { IbsCbs } from './IbsCbs'
import { JanelaDaBaseFiscal } from './JanelaDaBaseFiscal'
import { Municipios } from './Municipios'
import { Servicos } from './Servicos'

export function EditorDoCatalogo({ edicao, empresas }: ComEdicao & { empresas: Empresa[] }) {
  const avisar = useToast()
  const [comABase, setComABase] = useState(false)
  const { config, podeEditar } = edicao

  // Called by the window with the finished catalogue and the number of chosen proposals. The
  // catalogue goes into the edit, not into storage, which is why the toast asks the user to check
  // and save.
  function aplicar(catalogo: ServicosFiscais, quantas: number) {
    edicao.mudar(catalogo)
    setComABase(false)
    avisar(`${pluralizar(quantas, 'valor aplicado', 'valores aplicados')}. Confira e salve.`, 'success')
  }

  // Becomes false for someone who may not edit, and React then renders nothing in the section's
  // action area.
  const aplicarABase = podeEditar && (
    <Botao variante="escritorio" onClick={() => setComABase(true)}>
      Aplicar a base fiscal
    </Botao>
  )
  // The key on the inner div remounts all sections when descartes changes, which clears their
  // local state, such as a municipality picked but not added or a query answer. The save bar and
  // the window sit outside that div and are not remounted. The window exists just while it is
  // open, so each opening starts with fresh proposals and marks.
  return (
    <SecaoDaPagina>
      <div key={edicao.descartes} className="mb-5 flex flex-col gap-8">
        {config.correcoesDaBase && (
          <Aviso gravidade="info">
            A base fiscal corrigiu o catálogo; salve para gravar: {config.correcoesDaBase.join('; ')}.
          </Aviso>
        )}
        <SecaoDoFormulario
          id="servicos"
          titulo="Catálogo de serviços"
          descricao="Em produção, a nota só sai com o que o administrador confirmou com o contador. Mudou o item, confirma-se de novo."
          acoes={aplicarABase}
        >
          <Servicos edicao={edicao} />
        </SecaoDoFormulario>
        <SecaoDoFormulario
          id="municipios"
          titulo="Municípios"
          descricao="A alíquota do ISS e o prazo para cancelar uma nota sem análise fiscal."
        >
          <Municipios edicao={edicao} />
          <ConsultaAoMunicipio config={config} empresas={empresas} />
        </SecaoDoFormulario>
        <SecaoDoFormulario id="ibscbs" titulo="IBS/CBS" descricao={config.ibscbs.fonte}>
          <IbsCbs edicao={edicao} />
        </SecaoDoFormulario>
      </div>
      {podeEditar && (
        <BarraDeSalvar
          podeGravar
          salvaSemMudanca
          rotulo="Salvar"
          mudou={edicao.mudou}
          salvando={edicao.salvando}
          aoSalvar={edicao.salvar}
          aoDescartar={edicao.descartar}
        />
      )}
      {comABase && <JanelaDaBaseFiscal config={config} aoAplicar={aplicar} aoFechar={() => setComABase(false)} />}
    </SecaoDaPagina>
  )
}
