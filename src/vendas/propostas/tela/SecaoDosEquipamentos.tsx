/*
 * Edits the list of equipment that comes with the service and enters the monthly price. The list
 * lives in form.estrutura; a repeatable list draws one group of fields per item and gives each
 * group a function to change its own item, while the section sends the new list up through mudar.
 * Items come in two ways, blank from the add button or copied from the suggested ones, and both
 * get a fresh id on entry.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ListaRepetivel } from '@/data/ui/formulario/ListaRepetivel'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { LARGURA_ESTREITA, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import type { ItemDeEstrutura } from '@/faturamento/tipos'
import { ITENS_DE_ESTRUTURA_SUGERIDOS } from '../../precos/estrutura'
import { numeroInteiro, type PropsDaSecao } from './SecaoDoCliente'

/**
 * The keys are what is stored in item.modo and decide which cost fields appear; the texts are just
 * labels. Renaming a key would leave stored items pointing at an option that no longer exists.
 */
const MODOS = { comprar: 'A empresa compra', alugar: 'A empresa aluga', proprio: 'A empresa já tem' } as const

/**
 * Only names go to the picker, and incluir finds the full item again by name. Two suggestions with
 * the same nome would both lead to the first.
 */
const SUGESTOES = ITENS_DE_ESTRUTURA_SUGERIDOS.map(({ nome }) => nome)

interface PropsDoItem {
  item: ItemDeEstrutura
  mudar: (mudanca: Partial<ItemDeEstrutura>) => void
}

/**
 * Changing the mode sends modo alone: a purchase price typed under 'comprar' is hidden by a switch
 * to 'alugar', not cleared here. A blank or zero payback period becomes undefined rather than 0,
 * because a blank means the contract's term. Quantity has no such step, so clearing it sends 0. A
 * missing reaproveitavel shows as ticked, since only false unticks it.
 */
function CamposDoItem({ item, mudar }: PropsDoItem) {
  // An item with no modo is treated as already owned, so it shows neither purchase nor rental
  // fields. Blank items added below do carry a modo and start as 'comprar'.
  const modo = item.modo ?? 'proprio'
  return (
    <>
      <CampoForm label="Equipamento" className="sm:col-span-2">
        <CampoTexto value={item.nome} aoMudar={nome => mudar({ nome })} />
      </CampoForm>
      <CampoForm label="Quantidade">
        <CampoTexto
          type="number"
          min={1}
          value={item.quantidade || ''}
          aoMudar={quantidade => mudar({ quantidade: numeroInteiro(quantidade) })}
        />
      </CampoForm>
      <CampoForm label="Como entra">
        <Selecao opcoes={MODOS} value={modo} aoEscolher={novo => mudar({ modo: novo })} />
      </CampoForm>
      {modo === 'comprar' && (
        <>
          <CampoForm label="Preço de cada um">
            <CampoDinheiro
              valueCents={item.aquisicaoUnitariaCentavos}
              aoMudar={aquisicaoUnitariaCentavos => mudar({ aquisicaoUnitariaCentavos })}
            />
          </CampoForm>
          <CampoForm label="Paga-se em" hint="Em meses; vazio, o prazo do contrato.">
            <CampoTexto
              type="number"
              min={1}
              value={item.amortizarMeses || ''}
              aoMudar={meses => mudar({ amortizarMeses: numeroInteiro(meses) || undefined })}
            />
          </CampoForm>
          <LinhaDeMarcar
            checked={item.reaproveitavel !== false}
            aoMudar={reaproveitavel => mudar({ reaproveitavel })}
            className="sm:col-span-2"
          >
            Volta para a empresa no fim do contrato
          </LinhaDeMarcar>
        </>
      )}
      {modo === 'alugar' && (
        <CampoForm label="Aluguel por mês" hint="De cada um.">
          <CampoDinheiro
            valueCents={item.mensalUnitarioCentavos}
            aoMudar={mensalUnitarioCentavos => mudar({ mensalUnitarioCentavos })}
          />
        </CampoForm>
      )}
      <CampoForm label="Manutenção por mês" hint="De cada um.">
        <CampoDinheiro
          valueCents={item.manutencaoMensalUnitariaCentavos}
          aoMudar={manutencaoMensalUnitariaCentavos => mudar({ manutencaoMensalUnitariaCentavos })}
        />
      </CampoForm>
    </>
  )
}

export const SecaoDosEquipamentos = ({ form, mudar }: PropsDaSecao) => {
  const incluir = (nome: string) => {
    // The picker sends back one of SUGESTOES; a name with no match adds nothing.
    const sugerido = ITENS_DE_ESTRUTURA_SUGERIDOS.find(item => item.nome === nome)
    // The new id comes after the spread so that it wins over one the suggestion might carry, and
    // including the same suggestion twice gives two items that can be told apart. A new array is
    // built, leaving the one in form untouched.
    if (sugerido) mudar({ estrutura: [...form.estrutura, { ...sugerido, id: novoId() }] })
  }
  return (
    <SecaoDaPagina>
      <SecaoDoFormulario
        id="equipamentos"
        titulo="Equipamentos"
        descricao="O que vem com o serviço e entra no valor do mês."
        acoes={
          <Selecao
            aria-label="Incluir um equipamento comum"
            buscar
            vazio="Incluir um comum…"
            opcoes={SUGESTOES}
            value=""
            aoEscolher={incluir}
            className="w-56"
          />
        }
      >
        <ListaRepetivel
          itens={form.estrutura}
          mudar={estrutura => mudar({ estrutura })}
          novo={() => ({ id: novoId(), nome: '', quantidade: 1, modo: 'comprar' as const })}
          rotuloDeAdicionar="Adicionar equipamento"
          vazio="Nenhum equipamento."
          minimo={LARGURA_ESTREITA}
          titulo={({ nome }, posicao) => nome || `Equipamento ${posicao}`}
          campos={(item, mudarItem) => <CamposDoItem item={item} mudar={mudarItem} />}
        />
      </SecaoDoFormulario>
    </SecaoDaPagina>
  )
}
