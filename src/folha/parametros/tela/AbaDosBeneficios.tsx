/*
 * Puts the benefit settings on one tab: a read-only digest of the agreements, then the editors for
 * profiles, transport, rules and operators. The agreements are edited on another route, so the
 * digest takes only the policy list, while the editors share one form and one mudar and thus work
 * on the same values.
 */
import { abrangenciaDa } from '@/beneficios/convencoes/textos'
import { BlocoDasOperadoras } from '@/beneficios/operadoras/tela/BlocoDasOperadoras'
import { BlocosDasRegras } from '@/beneficios/parametros/BlocosDasRegras'
import { EditorDePerfis } from '@/beneficios/perfis/tela/EditorDePerfis'
import { politicasAplicaveis } from '@/beneficios/politica/escolha'
import type { PoliticaBeneficio } from '@/beneficios/tipos'
import { BlocosDoTransporte } from '@/beneficios/transporte/tela/BlocosDoTransporte'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { BlocoDosParametros } from './BlocoDosParametros'
import type { PropsDaAba } from './useRascunhoDosParametros'

function ResumoDasConvencoes({ politicas }: { politicas: readonly PoliticaBeneficio[] }) {
  // Refusals arrive as ready-made messages: each text is both shown and used as the React key.
  const { validas, recusadas } = politicasAplicaveis(politicas)
  // A valid policy that names a successor in substituidaPor is left out, so with three valid
  // policies and one replaced, two lines appear. When none remains, the note about the benefit
  // profile takes their place.
  const emUso = validas.filter(({ substituidaPor }) => !substituidaPor)
  // Counted over the full list, not over validas, and by exclusion: whatever is not 'ativa' counts
  // as a draft here, so a new situacao value would raise this number too.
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

export const AbaDosBeneficios = ({ form, mudar }: PropsDaAba) => (
  <>
    <BlocoDosParametros
      id="convencoes-do-beneficio"
      titulo="Convenções do benefício (VR / VA / VT)"
      acoes={<LinkDeRota to="/app/beneficios-convencoes">Editar as convenções e os cargos</LinkDeRota>}
    >
      <ResumoDasConvencoes politicas={form.politicasBeneficio ?? []} />
    </BlocoDosParametros>
    <EditorDePerfis form={form} mudar={mudar} />
    <BlocosDoTransporte form={form} mudar={mudar} />
    <BlocosDasRegras form={form} mudar={mudar} />
    <BlocoDasOperadoras form={form} mudar={mudar} />
  </>
)
