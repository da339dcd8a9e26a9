/*
 * Frames the two tabs about benefit conventions and decides when their content may appear. A
 * single hook call provides the tela object handed to the chosen tab, so both work on the same
 * parameters and write state. The chosen tab lives in the address, which lets a reload or a shared
 * link open it again.
 */
import { LoaderCircle } from 'lucide-react'
import { useSearchParams } from 'react-router'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { AbaDasPoliticas } from './AbaDasPoliticas'
import { AbaDosCargos } from './AbaDosCargos'
import { useConvencoesDoBeneficio } from './useConvencoesDoBeneficio'

/**
 * The order is the order on screen, and the first entry is also the fallback. Each Conteudo must
 * accept tela as its prop.
 */
const ABAS = [
  { valor: 'convencoes', rotulo: 'Convenções e acordos', Conteudo: AbaDasPoliticas },
  { valor: 'cargos', rotulo: 'Cargos e categorias', Conteudo: AbaDosCargos },
] as const

export function ConvencoesBeneficioPage() {
  const tela = useConvencoesDoBeneficio()
  const [endereco, setEndereco] = useSearchParams()
  // A missing or unknown 'aba' in the address opens the first tab instead of an empty page.
  const { valor, Conteudo } = ABAS.find(aba => aba.valor === endereco.get('aba')) ?? ABAS[0]
  // The error is tested before loading, otherwise a failed read would spin forever. The tab mounts
  // only once the parameters came from the database, so nobody edits on top of values not yet
  // read. Switching tabs replaces the history entry, so the back button leaves the page at once.
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Convenções do benefício"
        subtitulo="O que cada convenção manda pagar de vale, e que cargos a seguem."
      />
      <Segmentos
        rotulo="Assunto"
        valor={valor}
        opcoes={ABAS}
        aoMudar={aba => setEndereco({ aba }, { replace: true })}
      />
      <NotaDoFormulario>
        Aqui ficam só as regras de VR, VA e VT. A convenção em si (vigência, empresas, pisos) se cadastra em{' '}
        <LinkDeRota to="/app/sindicatos">Sindicatos e Convenções</LinkDeRota>.
      </NotaDoFormulario>
      {!tela.podeEditar && (
        <Aviso gravidade="info">Só para consulta: para mudar, é preciso poder editar os Parâmetros DP.</Aviso>
      )}
      {tela.erro ? (
        <ErroComTentar mensagem={`Os parâmetros não carregaram (${tela.erro}). Nada pode ser gravado agora.`} />
      ) : tela.carregadoDoBanco ? (
        <Conteudo tela={tela} />
      ) : (
        <p role="status" className="flex items-center gap-2 text-sm text-slate-600">
          <LoaderCircle aria-hidden size={16} className="animate-spin" /> Carregando os parâmetros…
        </p>
      )}
    </Pagina>
  )
}
