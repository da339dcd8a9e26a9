/*
 * Lists the recurring discounts already on the employee's form and lets the user end them, set the
 * first month of those in instalments, and date the authorisation of the sindical ones. Each edit
 * rebuilds the whole list and hands it to `ficha.mudar`. `PrimeiroMes` additionally checks a newly
 * chosen month against the first open one and warns if it has closed.
 */
import type { Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { usePrimeiroMesAberto } from '@/escalas/lotar/useMesFechadoDesde'
import type { DescontoRecorrente, Funcionario } from '../tipos'
import type { PropsDaAba } from './tipos'

interface PropsDoPrimeiroMes {
  valor: Mes | undefined
  guardado: Mes | undefined
  pessoa: Funcionario | undefined
  aoMudar: (mes: Mes) => void
}

/** A parcela de um mês já fechado conta como descontada, e ninguém a desconta. */
function PrimeiroMes({ valor, guardado, pessoa, aoMudar }: PropsDoPrimeiroMes) {
  // Only a month that differs from the stored one is checked, so an old discount that began in a
  // closed month raises no warning.
  const novo = valor && valor !== guardado ? valor : undefined
  // Called even when `novo` is undefined, since hooks must run on every render; the hint tests
  // `novo` again.
  const aberto = usePrimeiroMesAberto(novo, hoje(), pessoa)
  // If 2024-03 is picked and the first open month is 2024-04, the hint names both. It is only a
  // hint: the chosen month still goes to the form.
  const dica =
    novo && aberto !== novo && `${mesBr(novo)} já fechou: esta parcela não se desconta. Comece em ${mesBr(aberto)}.`
  return (
    <CampoForm label="Primeiro mês" className="w-44" hint={dica}>
      <CampoMes valor={valor} vazio="Escolha o mês" aoMudar={aoMudar} />
    </CampoForm>
  )
}

/** Os que vieram com a ficha. Um novo lança-se na Pré-folha; estes, só aqui se encerram. */
export function DescontosDaFicha({ ficha }: PropsDaAba) {
  // A missing list counts as empty and empty entries are dropped; if nothing is left, the whole
  // section disappears.
  const descontos = (ficha.form.descontosRecorrentes ?? []).filter(desconto => !!desconto)
  if (!descontos.length) return null
  // Discounts are addressed by position in the list, which also serves as the React key. That
  // works because nothing here adds, removes or reorders them: ending one only sets `ativo` to
  // false. A missing `ativo` therefore counts as still running, and unticking the box writes true.
  const mudar = (lugar: number, parte: Partial<DescontoRecorrente>) =>
    ficha.mudar({
      descontosRecorrentes: descontos.map((desconto, i) => (i === lugar ? { ...desconto, ...parte } : desconto)),
    })
  return (
    <SecaoDoFormulario
      id="descontos"
      titulo="Descontos de todo mês"
      descricao="Para parar um desconto, marque “Encerrado” e diga abaixo a partir de que mês."
    >
      <ul className="divide-y divide-slate-200 rounded-lg border border-slate-200">
        {descontos.map(({ descricao, valorCentavos, ativo, parcelas, inicio, sindical, autorizadoEm }, i) => (
          <li key={i} className="flex flex-wrap items-end gap-x-4 gap-y-2 p-3 text-sm">
            <p className="min-w-0 flex-1 basis-48 self-center">
              <span className="font-medium text-slate-900">{descricao}</span> · {formatarCentavos(valorCentavos)}
              {!!parcelas && ` em ${parcelas} parcelas`}
            </p>
            {!!parcelas && (
              <PrimeiroMes
                valor={inicio}
                guardado={ficha.guardada?.descontosRecorrentes?.[i]?.inicio}
                pessoa={ficha.guardada ?? undefined}
                aoMudar={mes => mudar(i, { inicio: mes })}
              />
            )}
            {sindical && (
              <CampoForm label="Autorizado em" className="w-44">
                <CampoData value={autorizadoEm ?? ''} max={hoje()} aoMudar={dia => mudar(i, { autorizadoEm: dia })} />
              </CampoForm>
            )}
            <LinhaDeMarcar checked={ativo === false} aoMudar={encerrado => mudar(i, { ativo: !encerrado })}>
              Encerrado
            </LinhaDeMarcar>
          </li>
        ))}
      </ul>
    </SecaoDoFormulario>
  )
}
