/*
 * Puts the health registers on one page with four tabs: professionals, places, the CID-10 table
 * and the legal absence types. The first two share the data, loading state and error from
 * useCadastrosDeSaude and receive the same props, so one component variable renders either. The
 * other two don't depend on that reading and remain available when it fails.
 */
import { useLeSaude } from '@/afastamentos/ausencias/saudeDaAusencia'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { AbaDaCid10 } from '../cid/AbaDaCid10'
import { AbaDosLocais } from './AbaDosLocais'
import { AbaDosProfissionais } from './AbaDosProfissionais'
import { AbaDosTiposDeAusencia } from './AbaDosTiposDeAusencia'
import { useCadastrosDeSaude } from './useCadastrosDeSaude'

export function CadastrosSaudePage() {
  const { profissionais, locais, carregando, erro } = useCadastrosDeSaude()
  // Cuida do cadastro quem lê o diagnóstico: o DP.
  const podeEditar = useLeSaude()
  // Each valor is matched by hand further down, in the DoCadastro lookup or in the comparisons
  // with aba; a tab added here alone would open with no content.
  const abas = [
    { valor: 'profissionais', rotulo: `Profissionais de saúde (${profissionais.length})` },
    { valor: 'locais', rotulo: `Locais de atendimento (${locais.length})` },
    { valor: 'cid', rotulo: 'CID-10' },
    { valor: 'tipos', rotulo: 'Tipos de ausência da lei' },
  ]
  const [aba, setAba] = useVistaDaTela('aba', abas)
  // For 'cid' and 'tipos' the lookup gives undefined, which switches off the skeleton and the
  // register below. On an error neither is drawn, leaving just the message and the tabs.
  const DoCadastro = { profissionais: AbaDosProfissionais, locais: AbaDosLocais }[aba]

  return (
    <Pagina>
      <TituloDaPagina
        titulo="Cadastros de saúde"
        subtitulo={`Os profissionais e locais que aparecem nos atestados, a tabela CID-10 oficial e os tipos de ausência que a lei garante.${podeEditar ? '' : ' Você pode consultar; quem cadastra e corrige é o DP (Admin ou RH).'}`}
      />
      {erro && (
        <ErroComTentar
          mensagem={`Não consegui ler os cadastros: ${mensagemDeErro(erro, 'ler os cadastros de saúde')}`}
        />
      )}
      <Segmentos rotulo="Seções dos cadastros de saúde" valor={aba} aoMudar={setAba} opcoes={abas} />
      {DoCadastro && carregando && <Esqueleto linhas={6} altura="h-12" />}
      {DoCadastro && !carregando && !erro && (
        <DoCadastro profissionais={profissionais} locais={locais} podeEditar={podeEditar} />
      )}
      {aba === 'cid' && <AbaDaCid10 />}
      {aba === 'tipos' && <AbaDosTiposDeAusencia />}
    </Pagina>
  )
}
