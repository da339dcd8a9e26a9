/*
 * Edits the risk pay settings of one employee's form: the insalubridade percentage, the choice
 * between the two additions, and the periculosidade checkbox. Values are read from `ficha.form`
 * and every edit goes back through `ficha.mudar` as a partial update, so the section keeps no
 * state of its own. When the post chosen in the lotação has a line that passes `vendidaComRisco`,
 * a notice component is also mounted, which reads that post's risk document and compares it with
 * the form.
 */
import { useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { linhasDoCargo, riscosPorMarcar, vendidaComRisco } from '@/escalas/postos/riscoVendido'
import type { Posto } from '@/escalas/tipos'
import type { Funcionario } from '../tipos'
import type { PropsDaAba } from './tipos'

/**
 * Joined below with the form's own percentage, so a value outside this list stays selectable: 30
 * gives 10, 20, 40, 30, while 20 is not repeated. Zero is filtered out because it already has its
 * own option.
 */
const GRAUS_DA_INSALUBRIDADE = [10, 20, 40]

function AvisoDoRiscoVendido({ posto, ficha }: { posto: Posto; ficha: PropsDaAba['ficha'] }) {
  const { data: doPosto, carregando, erro } = useDoc('postos_risco', posto.id)
  // Silent until the document is read: the `{}` fallback below would otherwise stand in for data
  // that is still loading or failed to load.
  if (carregando || erro) return null
  const linhas = linhasDoCargo(posto.previstos ?? [], ficha.form.cargo)
  return riscosPorMarcar(linhas, doPosto ?? {}, [ficha.form]).map(({ frase }) => <Aviso key={frase}>{frase}</Aviso>)
}

export function AdicionaisDaFicha({ ficha }: PropsDaAba) {
  const { form, mudar, postos, lotacao } = ficha
  const posto = postos.find(({ id }) => id === lotacao.postoId)
  // A missing percentage counts as 0, which selects the option that leaves the matter to the post.
  const pct = form.insalubridadePct ?? 0
  return (
    <SecaoDoFormulario id="adicionais" titulo="Adicionais de risco">
      {posto?.previstos?.some(vendidaComRisco) && <AvisoDoRiscoVendido posto={posto} ficha={ficha} />}
      <GradeDoFormulario>
        <CampoForm label="Insalubridade" hint="A da ficha vale mais que a do posto.">
          <Selecao
            value={String(pct)}
            aoEscolher={insalubridadePct => mudar({ insalubridadePct: Number(insalubridadePct) })}
          >
            <option value="0">A do posto, se houver</option>
            {[...new Set([...GRAUS_DA_INSALUBRIDADE, pct])].filter(Boolean).map(grau => (
              <option key={grau} value={String(grau)}>{`${grau}%`}</option>
            ))}
          </Selecao>
        </CampoForm>
        <CampoForm label="Com os dois adicionais, a pessoa optou por">
          <Selecao
            value={form.opcaoAdicional ?? ''}
            aoEscolher={opcaoAdicional => mudar({ opcaoAdicional: opcaoAdicional as Funcionario['opcaoAdicional'] })}
            vazio="Sem opção: paga-se o maior"
            opcoes={{ periculosidade: 'Periculosidade', insalubridade: 'Insalubridade' }}
          />
        </CampoForm>
      </GradeDoFormulario>
      <LinhaDeMarcar
        checked={!!form.adicionalPericulosidade}
        aoMudar={adicionalPericulosidade => mudar({ adicionalPericulosidade })}
      >
        Recebe periculosidade em qualquer posto
      </LinhaDeMarcar>
    </SecaoDoFormulario>
  )
}
