/*
 * Shows headcount indicators and a table that links each job function to the profile serving it.
 * The counts and rows arrive ready in cobertura and are only read here, while changes go out
 * through edicao, the shared editing state. The last cell of a row takes one of three forms: a
 * hint to correct the person's record, a button that opens the linked profile, or a selector that
 * creates or extends one. Linking a function means adding its name to the cargos of a profile, so
 * a row changes form once cobertura is computed again from the edited profiles.
 */
import { compararTexto, juntarClasses } from '@/data/texto/basico'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { type CoberturaDasFuncoes, type ConvencaoDaFuncao, type LinhaDaFuncao, SEM_FUNCAO } from '../cobertura'
import { nomeDoPerfil, perfisAtivos } from '../perfis'
import { BotaoDeDar } from './BotaoDeDar'
import type { PerfisEmEdicao } from './usePerfisEmEdicao'

/**
 * Shares the selector's value space with profile ids, so it must never equal one. The ids made in
 * usePerfisEmEdicao start with "perfil-", which keeps them apart from it.
 */
const CRIAR = '+'

interface PropsDaTabela {
  edicao: PerfisEmEdicao
  aoGravar: () => void
}

function PerfilDaFuncao({ linha, edicao, aoGravar }: PropsDaTabela & { linha: LinhaDaFuncao }) {
  const { chave, funcao, semPerfil } = linha
  const { perfis, salvos, escolher, criar, trocar } = edicao
  // Checked before any lookup, because a row without a function has no name that could be added to
  // a profile's cargos.
  if (chave === SEM_FUNCAO) return <span className="text-slate-600">corrija a função na ficha</span>
  // Only the id of linha.perfil is used. useCobertura feeds the calculation profiles with a blank
  // name, so the full profile has to come from the list being edited.
  const perfil = perfis.find(({ id }) => id === linha.perfil?.id)
  // salvos.get gives undefined for a profile created on screen and not stored yet, and BotaoDeDar
  // receives that next to the people of this row who lack a profile.
  if (perfil)
    return (
      <div className="flex flex-wrap items-center gap-x-2">
        <button
          type="button"
          onClick={() => escolher(perfil.id)}
          className="min-h-8 text-left font-medium text-marca-700 hover:underline"
        >
          {nomeDoPerfil(perfil)}
        </button>
        <BotaoDeDar fichas={semPerfil} salvo={salvos.get(perfil.id)} aoGravar={aoGravar} />
      </div>
    )

  function usar(id: string) {
    // The new profile takes the function's name as its own and as its single cargo. criar also
    // selects it, so escolher is not called on this path.
    if (id === CRIAR) return criar({ nome: funcao, cargos: [funcao] })
    const existente = perfis.find(outro => outro.id === id)
    // Picking the placeholder option finds no profile and changes nothing.
    if (!existente) return
    // Builds a new object instead of pushing into cargos, keeping the functions already linked:
    // ['Porteiro'] plus 'Vigia' becomes ['Porteiro', 'Vigia']. trocar then swaps the profile by
    // id.
    trocar({ ...existente, cargos: [...(existente.cargos ?? []), funcao] })
    escolher(id)
  }
  // The value stays fixed on the placeholder because the choice is an action; what lasts is the
  // link written in cargos.
  return (
    <Selecao aria-label={`Perfil para a função ${funcao}`} value="" aoEscolher={usar}>
      <option value="">Escolher perfil…</option>
      <option value={CRIAR}>+ Criar perfil para esta função</option>
      {perfisAtivos(perfis)
        .sort((a, b) => compararTexto(a.nome, b.nome))
        .map(ativo => (
          <option key={ativo.id} value={ativo.id}>
            {nomeDoPerfil(ativo)}
          </option>
        ))}
    </Selecao>
  )
}

/**
 * Keeps two cases apart: no convention gives a dash, while a convention that grants nothing gives
 * 'sem VR/VA'. With vales ['VR', 'VA'] the text is 'cobre VR e VA'.
 */
function oQueCobre(convencao: ConvencaoDaFuncao | null): string {
  if (!convencao) return '—'
  return convencao.vales.length ? `cobre ${convencao.vales.join(' e ')}` : 'sem VR/VA'
}

/**
 * The rest props, edicao and aoGravar, pass unread to the profile cell. A count of zero keeps its
 * indicator neutral, and a higher one turns it to the attention tone.
 */
export const TabelaDasFuncoes = ({
  cobertura: { linhas, totais },
  ...props
}: PropsDaTabela & { cobertura: CoberturaDasFuncoes }) => (
  <>
    <Indicadores
      itens={[
        { rotulo: 'Pessoas', valor: totais.pessoas },
        { rotulo: 'Com perfil', valor: totais.comPerfil },
        { rotulo: 'Sem perfil', valor: totais.semPerfil, tom: totais.semPerfil ? 'atencao' : 'neutro' },
        {
          rotulo: 'Funções sem perfil',
          valor: totais.funcoesSemPerfil,
          tom: totais.funcoesSemPerfil ? 'atencao' : 'neutro',
        },
      ]}
    />
    <div className="max-h-72 overflow-y-auto rounded-lg border border-slate-200">
      <table
        aria-label="Perfil de cada função"
        className="w-full table-fixed text-left text-sm [&_td]:px-2 [&_td]:py-1 [&_th]:px-2 [&_th]:py-1.5"
      >
        <thead className="sticky top-0 z-1 bg-slate-50 text-xs text-slate-600 [&_th]:font-medium">
          <tr>
            <th>Função</th>
            <th className="w-20 text-right max-lg:hidden">Pessoas</th>
            <th className="w-14 text-right sm:w-24">Sem perfil</th>
            <th className="w-36 max-lg:hidden">Convenção</th>
            <th className="w-[45%] lg:w-[36%]">Perfil</th>
          </tr>
        </thead>
        <tbody className="divide-y divide-slate-100">
          {linhas.map(linha => (
            <tr key={linha.chave}>
              <td title={linha.funcao} className="truncate text-slate-900">
                {linha.funcao}
              </td>
              <td className="text-right tabular-nums max-lg:hidden">{linha.pessoas}</td>
              <td
                title={linha.perfilApagado ? `${linha.perfilApagado} com perfil apagado` : undefined}
                className={juntarClasses(
                  'text-right tabular-nums',
                  linha.semPerfil.length ? 'font-semibold text-amber-800' : 'text-slate-500',
                )}
              >
                {linha.semPerfil.length}
              </td>
              <td title={linha.convencao?.nomes.join('; ')} className="text-slate-600 max-lg:hidden">
                {oQueCobre(linha.convencao)}
              </td>
              <td>
                <PerfilDaFuncao linha={linha} {...props} />
              </td>
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  </>
)
