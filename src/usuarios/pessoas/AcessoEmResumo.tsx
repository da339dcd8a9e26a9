/*
 * Shows an access summary that is already worked out as a list of titled rows: screens, actions,
 * extra roles and companies. It decides no rights itself. For the last three it gathers the rights
 * by origin, so that names with the same origin share a line ending in that origin.
 */
import type { DireitoComOrigem, ResumoDoAcesso } from './resumo'

/**
 * A Map keeps insertion order, so origins come out in the order they first appear: A from x, B
 * from y and C from x give x with A, C and then y with B. Each origin appears once, which lets
 * Direitos use it as the React key.
 */
const porOrigem = (direitos: readonly DireitoComOrigem[]): [origem: string, nomes: string[]][] => {
  const grupos = new Map<string, string[]>()
  for (const { nome, origem } of direitos) grupos.set(origem, [...(grupos.get(origem) ?? []), nome])
  return [...grupos]
}

const Direitos = ({ direitos, nenhum }: { direitos: readonly DireitoComOrigem[]; nenhum: string }) =>
  direitos.length ? (
    <ul className="flex flex-col gap-0.5">
      {porOrigem(direitos).map(([origem, nomes]) => (
        <li key={origem}>
          {nomes.join(', ')} <span className="text-slate-500">— {origem}</span>
        </li>
      ))}
    </ul>
  ) : (
    nenhum
  )

/** O que a pessoa pode com o que está no formulário agora, e por quê. */
export function AcessoEmResumo({ resumo }: { resumo: ResumoDoAcesso }) {
  const { telas, telasSoDaPessoa, acoes, papeisExtras, empresas } = resumo
  // Each titulo also serves as the key of its row below, so no two rows may share one.
  const linhas = [
    {
      titulo: 'Telas',
      valor: (
        <>
          {telas}
          {telasSoDaPessoa.length > 0 && (
            <span className="text-slate-500"> — só desta pessoa: {telasSoDaPessoa.join(', ')}</span>
          )}
        </>
      ),
    },
    { titulo: 'Ações', valor: <Direitos direitos={acoes} nenhum="nenhuma" /> },
    { titulo: 'Também atua em', valor: <Direitos direitos={papeisExtras} nenhum="só no próprio papel" /> },
    { titulo: 'Empresas', valor: <Direitos direitos={empresas} nenhum="" /> },
  ]
  return (
    <dl className="divide-y divide-slate-200 rounded-lg border border-slate-200 bg-slate-50 px-3 text-sm leading-5">
      {linhas.map(({ titulo, valor }) => (
        <div key={titulo} className="flex flex-wrap gap-x-4 py-2">
          <dt className="w-32 shrink-0 font-medium text-slate-600">{titulo}</dt>
          <dd className="min-w-0 flex-1 basis-48 text-slate-900">{valor}</dd>
        </div>
      ))}
    </dl>
  )
}
