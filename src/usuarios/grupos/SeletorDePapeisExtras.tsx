/*
 * Lets an administrator add extra roles to a person or a group and shows whether the chosen
 * screens would get their data. Inherited roles and own ones are merged to judge access, but
 * changes are sent back from the own list alone. When some screens would open empty, it lists the
 * roles they need and offers buttons that add the suggested ones. Without a main role the choices
 * still appear, but neither verdict does.
 */
import { alternar } from '@/data/empresa/alternar'
import { juntarClasses } from '@/data/texto/basico'
import { estiloDoAviso } from '@/data/ui/avisos/Aviso'
import { ditoAoAparecer } from '@/data/ui/avisos/Dito'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { listaDePapeisExtras, type PapelExtra, papeisDaEquipe, rotuloDoPapel } from '@/sessao/permissoes/papeis'
import { papeisExtrasOferecidos, sugerirPapeisExtras, telasSemDados } from '@/sessao/permissoes/sugestoes'
import { BotaoDeLigar } from '../modulos/BotaoDeLigar'

interface Props {
  role: string | null | undefined
  modulos: readonly string[]
  papeisExtras: readonly string[]
  aoMudar: (papeisExtras: string[]) => void
  sujeito?: string
  /**
   * Roles held from elsewhere: they appear switched on, carry the text of origemDosTravados, and
   * count as access.
   */
  travados?: readonly string[]
  origemDosTravados?: string
}

/**
 * Takes the merged list as atuais, so inherited roles weigh in the offer as much as the person's
 * own.
 */
function oferecidos(role: Props['role'], atuais: readonly string[], isSuperAdmin: boolean): readonly PapelExtra[] {
  if (role) return papeisExtrasOferecidos(role, atuais, isSuperAdmin)
  // Um grupo sem nível serve a gente de vários papéis: vale o que serviria a algum deles.
  const deAlguem = new Set(papeisDaEquipe.flatMap(papel => papeisExtrasOferecidos(papel, atuais, isSuperAdmin)))
  // Filtering the full list keeps its order and shows a role once, even if it was offered for
  // several of the team's roles.
  return listaDePapeisExtras.filter(papel => deAlguem.has(papel))
}

export function SeletorDePapeisExtras({
  role,
  modulos,
  papeisExtras,
  aoMudar,
  sujeito = 'esta pessoa',
  travados = [],
  origemDosTravados = 'do grupo',
}: Props) {
  const { isSuperAdmin } = useAuth()
  // The Set drops a role that is both inherited and own: ['a'] with ['a', 'b'] gives ['a', 'b'].
  // This union is for reading only; sending it to aoMudar would copy inherited roles into the
  // person's own, where they would stay after leaving the group.
  const todos = [...new Set([...travados, ...papeisExtras])]
  // Judged on the union, so a screen already served by an inherited role is not reported as empty.
  const vazias = telasSemDados(role, modulos, todos)
  return (
    <section className="flex flex-col gap-3">
      <div>
        <h5 className="font-medium text-slate-900">Também atua em (acesso aos dados)</h5>
        <p className="text-xs leading-4 text-slate-600">
          O papel principal define o acesso do dia a dia. Aqui você soma áreas sem mudar esse papel — é como {sujeito}{' '}
          de Operações também cadastrar colaborador no DP.
        </p>
      </div>
      <div className="grid gap-2 sm:grid-cols-2">
        {oferecidos(role, todos, isSuperAdmin).map(({ key, rotulo, ajuda }) => (
          <BotaoDeLigar
            key={key}
            titulo={rotulo}
            ajuda={ajuda}
            ligado={todos.includes(key)}
            travadoPor={travados.includes(key) ? origemDosTravados : undefined}
            onClick={() => aoMudar(alternar(papeisExtras, key))}
          />
        ))}
      </div>
      {role && modulos.length > 0 && vazias.length === 0 && (
        <p className="text-sm text-emerald-800">
          ✓ Todas as telas marcadas entregam os dados
          {todos.length > 0 && ` (papel ${[role, ...todos].map(rotuloDoPapel).join(' + ')})`}
        </p>
      )}
      {role && vazias.length > 0 && (
        <div role="status" className={juntarClasses(estiloDoAviso.caixa, estiloDoAviso.cor.atencao)}>
          <div ref={ditoAoAparecer} className="min-w-0 flex-1 basis-64">
            <p className="font-medium">⚠ {vazias.length} tela(s) abririam vazias</p>
            <p>Aparecem no menu, mas o servidor não entrega os dados com o papel {rotuloDoPapel(role)}:</p>
            <ul className="mt-1 list-disc pl-5">
              {vazias.map(({ key, rotulo, papeis }) => (
                <li key={key}>
                  {rotulo} — exige: {papeis.map(rotuloDoPapel).join(' ou ')}
                </li>
              ))}
            </ul>
          </div>
          {sugerirPapeisExtras(role, modulos, todos).map(papel => (
            <Botao key={papel} variante="escritorio" onClick={() => aoMudar([...papeisExtras, papel])}>
              ✓ Liberar dados de {rotuloDoPapel(papel)}
            </Botao>
          ))}
        </div>
      )}
    </section>
  )
}
