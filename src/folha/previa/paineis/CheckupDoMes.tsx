import { pluralizar } from '@/data/texto/basico'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import type { AchadoDoCheckup } from '../checkupDaFolha'
import { SecaoRecolhivel } from '../SecaoRecolhivel'
import type { Previa } from '../tipos'
import { ListaCurta } from './ListaCurta'

const NIVEIS: Record<AchadoDoCheckup['nivel'], { rotulo: string; tom: Tom }> = {
  impede: { rotulo: 'impede', tom: 'grave' },
  ressalva: { rotulo: 'ressalva', tom: 'atencao' },
  nota: { rotulo: 'para saber', tom: 'neutro' },
}

function Achado({ achado: { nivel, texto, casos } }: { achado: AchadoDoCheckup }) {
  const { rotulo, tom } = NIVEIS[nivel]
  return (
    <li className="flex items-start gap-2">
      <span className="w-24 shrink-0">
        <Selo tom={tom}>{rotulo}</Selo>
      </span>
      {casos.length ? (
        <details className="min-w-0" open={nivel === 'impede'}>
          <summary className="cursor-pointer">{texto}</summary>
          <div className="py-1 pl-4">
            <ListaCurta itens={casos}>{caso => caso}</ListaCurta>
          </div>
        </details>
      ) : (
        <p className="min-w-0">{texto}</p>
      )}
    </li>
  )
}

export function CheckupDoMes({ previa: { checkup, fechada } }: { previa: Previa }) {
  const { achados, pode, ressalvas } = checkup
  const comRessalvas = ressalvas.length ? pluralizar(ressalvas.length, 'ressalva', 'ressalvas') : 'nada a apontar'
  return (
    <SecaoRecolhivel
      titulo="Checkup da folha"
      resumo={pode ? comRessalvas : 'há o que corrigir antes de fechar'}
      tom={!fechada && (!pode || ressalvas.length) ? 'atencao' : undefined}
      abrirQuando={!pode && !fechada}
    >
      {!achados.length && <p className="text-slate-600">Salários, somas, tabelas e ponto conferidos.</p>}
      <ul className="space-y-2">
        {Object.keys(NIVEIS).flatMap(nivel =>
          achados.filter(achado => achado.nivel === nivel).map(achado => <Achado key={achado.chave} achado={achado} />),
        )}
      </ul>
    </SecaoRecolhivel>
  )
}
