import { BlocoDasOperadoras } from '@/beneficios/operadoras/tela/BlocoDasOperadoras'
import { BlocosDasRegras } from '@/beneficios/parametros/BlocosDasRegras'
import { perfisAtivos, perfisNaCompetencia } from '@/beneficios/perfis/perfis'
import { politicasAplicaveis } from '@/beneficios/politica/escolha'
import type { PerfilBeneficio, PoliticaBeneficio } from '@/beneficios/tipos'
import { BlocosDoTransporte } from '@/beneficios/transporte/tela/BlocosDoTransporte'
import { NOMES_DAS_CATEGORIAS } from '@/convencoes/categorias'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { BlocoDosParametros } from './BlocoDosParametros'
import type { PropsDaAba } from './useRascunhoDosParametros'

const abrangenciaDa = ({ instrumento, categoria, municipios, uf, vigenteDe, vigenteAte }: PoliticaBeneficio): string =>
  [
    instrumento === 'ACT' && 'acordo de empresa',
    NOMES_DAS_CATEGORIAS[categoria],
    municipios?.map(municipio => `${municipio}/${uf}`).join(', ') || `todo o estado ${uf}`,
    `de ${diaBr(vigenteDe)} ${vigenteAte ? `a ${diaBr(vigenteAte)}` : 'em diante'}`,
  ]
    .filter(Boolean)
    .join(' · ')

function ResumoDasConvencoes({ politicas }: { politicas: readonly PoliticaBeneficio[] }) {
  const { validas, recusadas } = politicasAplicaveis(politicas)
  const emUso = validas.filter(({ substituidaPor }) => !substituidaPor)
  const rascunhos = politicas.filter(({ situacao }) => situacao !== 'ativa').length
  return (
    <>
      <NotaDoFormulario className="max-w-3xl">
        O valor do vale sai da convenção da pessoa — pela categoria do cargo, pelo município do posto e pela vigência.
        Quem não tem convenção (posto fora da abrangência, cargo sem categoria) usa o perfil de benefício logo abaixo, e
        a Central VT/VR diz o motivo.
      </NotaDoFormulario>
      {recusadas.length > 0 && (
        <NotaDoFormulario tom="erro">
          {recusadas.map(motivo => (
            <p key={motivo}>{motivo}</p>
          ))}
        </NotaDoFormulario>
      )}
      {emUso.map(politica => (
        <p key={politica.id} className="text-sm text-slate-600">
          <span className="font-medium text-slate-900">{politica.nome}</span> — {abrangenciaDa(politica)}
        </p>
      ))}
      {!emUso.length && (
        <NotaDoFormulario>
          Nenhuma convenção de benefício em uso — todo mundo sai pelo perfil de benefício.
        </NotaDoFormulario>
      )}
      {rascunhos > 0 && (
        <NotaDoFormulario tom="atencao">
          {rascunhos} rascunho(s) esperando conferência — não se aplicam até alguém ativar.
        </NotaDoFormulario>
      )}
    </>
  )
}

const valoresDo = (perfil: PerfilBeneficio): string =>
  (
    [
      ['VT', perfil.vtValorDiaCentavos, perfil.vtUnidade],
      ['VR', perfil.vrValorDiaCentavos, perfil.vrUnidade],
      ['VA', perfil.vaValorCentavos, perfil.vaUnidade ?? 'mes'],
    ] as const
  )
    .flatMap(([vale, centavos, unidade]) =>
      centavos ? `${vale} ${formatarCentavos(centavos)} por ${unidade === 'mes' ? 'mês' : 'dia'}` : [],
    )
    .join(' · ')

export const AbaDosBeneficios = ({ form, mudar }: PropsDaAba) => (
  <>
    <BlocoDosParametros
      id="convencoes-do-beneficio"
      titulo="Convenções do benefício (VR / VA / VT)"
      acoes={<LinkDeRota to="/app/beneficios-convencoes">Editar as convenções e os cargos</LinkDeRota>}
    >
      <ResumoDasConvencoes politicas={form.politicasBeneficio ?? []} />
    </BlocoDosParametros>
    <BlocoDosParametros
      id="perfis-de-beneficio"
      titulo="Perfis de benefício"
      ajuda="Os valores deste mês, para consulta."
    >
      {perfisNaCompetencia(perfisAtivos(form.perfis)).map(perfil => (
        <p key={perfil.id} className="text-sm text-slate-600">
          <span className="font-medium text-slate-900">{perfil.nome}</span> — {valoresDo(perfil) || 'sem vales'}
        </p>
      ))}
    </BlocoDosParametros>
    <BlocosDoTransporte form={form} mudar={mudar} />
    <BlocosDasRegras form={form} mudar={mudar} />
    <BlocoDasOperadoras form={form} mudar={mudar} />
  </>
)
