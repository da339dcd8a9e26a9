import { Suspense, useCallback } from 'react'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useCadastroDoAlmox } from './dados/useCadastroDoAlmox'
import { FilaDoAlmoxarifado } from './movimentar/FilaDoAlmoxarifado'
import { AvisoDoEstoqueAntigo } from './pagina/AvisoDoEstoqueAntigo'
import { ABAS_DO_ALMOX, abaDoEndereco, enderecoDaAba, type IdDaAba, type IrParaAba } from './pagina/abas'
import { BarraDeAbas } from './pagina/BarraDeAbas'
import { BarraDeLeitura } from './pagina/BarraDeLeitura'

const COM_ESTOQUE_ANTIGO: readonly IdDaAba[] = ['painel', 'itens']

export function AlmoxarifadoPage({ abaInicial = 'painel' }: { abaInicial?: IdDaAba }) {
  const cadastro = useCadastroDoAlmox()
  const [parametros, trocarParametros] = useParametrosDaUrl()
  const { id: aba, Conteudo } = abaDoEndereco(parametros.get('aba'), abaInicial)
  const irPara = useCallback<IrParaAba>(
    (nova, comEla) => trocarParametros(enderecoDaAba(nova, comEla)),
    [trocarParametros],
  )
  // A contagem aberta tem o leitor dela.
  const contando = aba === 'inventario' && !!parametros.get('cont')

  return (
    <Pagina>
      <TituloDaPagina />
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
            <Conteudo cadastro={cadastro} irPara={irPara} />
          </Suspense>
        </>
      )}
    </Pagina>
  )
}
