/*
 * Draws the warehouse page: the tab bar, the content of the open tab and the form for a new exit.
 * One read of the register is shared by the tabs, the reading bar and the form. The open tab lives
 * in the address and changes through `irPara`, while the page state holds only whether the form is
 * open and which document was last saved.
 */
import { Plus } from 'lucide-react'
import { lazy, Suspense, useCallback, useState } from 'react'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useCadastroDoAlmox } from './dados/useCadastroDoAlmox'
import { FilaDoAlmoxarifado } from './movimentar/FilaDoAlmoxarifado'
import { TITULOS_DO_FORMULARIO } from './movimentar/titulosDoFormulario'
import { AvisoDoEstoqueAntigo } from './pagina/AvisoDoEstoqueAntigo'
import { ABAS_DO_ALMOX, abaDoEndereco, enderecoDaAba, type IdDaAba, type IrParaAba } from './pagina/abas'
import { BarraDeAbas } from './pagina/BarraDeAbas'
import { BarraDeLeitura } from './pagina/BarraDeLeitura'

/**
 * `lazy` needs a default export and the module offers a named one, hence the wrapping. The code is
 * fetched when the form is first opened.
 */
const NovoDocumento = lazy(async () => ({ default: (await import('./movimentar/NovoDocumento')).NovoDocumento }))

const COM_ESTOQUE_ANTIGO: readonly IdDaAba[] = ['painel', 'itens']

export function AlmoxarifadoPage({ abaInicial = 'painel' }: { abaInicial?: IdDaAba }) {
  const cadastro = useCadastroDoAlmox()
  const [parametros, trocarParametros] = useParametrosDaUrl()
  const { id: aba, Conteudo } = abaDoEndereco(parametros.get('aba'), abaInicial)
  // Keeps the same function between renders while `trocarParametros` does not change, as it is
  // handed to the bars, the tab content and the form's save step.
  const irPara = useCallback<IrParaAba>(
    (nova, comEla) => trocarParametros(enderecoDaAba(nova, comEla)),
    [trocarParametros],
  )
  const [entregando, setEntregando] = useState(false)
  // Kept here and not in a tab, because saving switches to another tab, which must still receive
  // the id.
  const [gravado, setGravado] = useState('')
  const fechar = () => setEntregando(false)
  // A contagem aberta tem o leitor dela.
  const contando = aba === 'inventario' && !!parametros.get('cont')

  // A failed read replaces the queue, the bar and the content, but the tabs stay. The `key` on the
  // inner `Suspense` remounts it on each change of tab, so the skeleton shows while the new one
  // loads. The form sits outside that block and does not depend on which tab is open.
  return (
    <Pagina>
      <TituloDaPagina
        acoes={
          aba === 'painel' &&
          !cadastro.carregando &&
          !cadastro.erro && (
            <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setEntregando(true)}>
              {TITULOS_DO_FORMULARIO.saida.titulo}
            </Botao>
          )
        }
      />
      <BarraDeAbas abas={ABAS_DO_ALMOX} aberta={aba} irPara={irPara} />
      {cadastro.erro ? (
        <ErroComTentar
          mensagem={`Não consegui ler o almoxarifado: ${cadastro.erro.replace(/\.$/, '')}. Se for "permissão", o seu acesso não inclui o almoxarifado — peça ao administrador a área Suprimentos.`}
        />
      ) : (
        <>
          <FilaDoAlmoxarifado />
          {!contando && <BarraDeLeitura cadastro={cadastro} irPara={irPara} />}
          {COM_ESTOQUE_ANTIGO.includes(aba) && !cadastro.carregando && <AvisoDoEstoqueAntigo itens={cadastro.itens} />}
          <Suspense key={aba} fallback={<Esqueleto linhas={8} altura="h-12" />}>
            <Conteudo cadastro={cadastro} irPara={irPara} gravado={gravado} />
          </Suspense>
        </>
      )}
      {entregando && (
        <Suspense>
          <NovoDocumento
            tipo="saida"
            cadastro={cadastro}
            aoFechar={fechar}
            aoGravar={({ id }) => {
              // Closes the form, remembers the id and opens the exits tab on that document. A
              // document that goes to the queue only closes the form, with no id to show.
              fechar()
              setGravado(id)
              irPara('saidas', { documento: id })
            }}
            aoFicarNaFila={fechar}
          />
        </Suspense>
      )}
    </Pagina>
  )
}
