import { noServidor } from '@nuvem/cliente/funcoes'
import { Undo2 } from 'lucide-react'
import { useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { desfazerUltimaMudanca, type MudancaDesfeita } from '@/folha/contrato/registrarMudanca'
import { rotuloDoValorDoContrato } from '@/folha/contrato/termos'
import { mudancasOrdenadas } from '@/folha/contrato/vigenciaContratual'
import type { TermosDoContrato } from '@/folha/tipos'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Funcionario } from '../tipos'
import type { MudancaDoRegistro, PropsDaAba } from './contrato'

const descartarRascunho = (funcionarioId: string, aPartirDe: Dia) =>
  noServidor<typeof import('@/esocial/servidor/descartarMudancaDesfeita.funcao')>('descartarMudancaDesfeita')({
    funcionarioId,
    aPartirDe,
  })

const TERMOS: {
  [C in keyof Required<TermosDoContrato>]: { rotulo: string; texto: (v: TermosDoContrato[C]) => string }
} = {
  salarioCentavos: { rotulo: 'Salário', texto: centavos => (centavos ? formatarCentavos(centavos) : '—') },
  cargo: { rotulo: 'Cargo', texto: cargo => cargo || '—' },
  jornada: { rotulo: 'Jornada', texto: jornada => rotuloDoValorDoContrato('jornada', jornada) },
}

function LinhaDoTermo<C extends keyof TermosDoContrato>({
  campo,
  de,
  para,
}: {
  campo: C
  de: TermosDoContrato
  para: TermosDoContrato
}) {
  const { rotulo, texto } = TERMOS[campo] as { rotulo: string; texto: (valor: unknown) => string }
  return (
    <span className="block">
      {rotulo}: <span className="text-slate-500">{texto(de[campo])}</span> → {texto(para[campo])}
    </span>
  )
}

/** O registro com os termos de antes: só os que a mudança desfeita tinha trocado. */
function comOsTermosDeAntes({ lista, restaura }: MudancaDesfeita, { esocial }: Funcionario): MudancaDoRegistro {
  return {
    vigenciasContratuais: lista,
    ...('salarioCentavos' in restaura && { salarioCentavos: restaura.salarioCentavos || null }),
    ...('cargo' in restaura && { cargo: restaura.cargo || '' }),
    ...('jornada' in restaura && { esocial: { ...esocial, jornada: restaura.jornada || null } }),
  }
}

/** As mudanças datadas de salário, cargo e jornada; a última pode ser desfeita. */
export function MudancasDoContrato({ ficha }: PropsDaAba) {
  const { guardada, gravarAgora, pode } = ficha
  const notify = useToast()
  const [desfazendo, setDesfazendo] = useState(false)
  const mudancas = mudancasOrdenadas(guardada?.vigenciasContratuais).reverse()
  if (!guardada || !mudancas.length) return null

  async function desfazer(daFicha: Funcionario) {
    const volta = desfazerUltimaMudanca(daFicha)
    if (!volta) return
    const dia = diaBr(volta.desfeita.aPartirDe)
    const confirmou = await pedirConfirmacao({
      titulo: `Desfazer a mudança de ${dia}?`,
      mensagem: 'O salário, o cargo ou a jornada que ela trocou voltam ao que eram antes.',
      tom: 'atencao',
      confirmar: 'Desfazer',
    })
    if (!confirmou) return
    setDesfazendo(true)
    try {
      await gravarAgora(
        comOsTermosDeAntes(volta, daFicha),
        `Mudança de ${dia} desfeita: a ficha voltou aos valores de antes. O rascunho do S-2206 daquela data, se havia, é descartado.`,
      )
      await descartarRascunho(daFicha.id, volta.desfeita.aPartirDe).catch(() =>
        notify(`O rascunho do S-2206 de ${dia} não foi descartado: descarte-o na Central do eSocial.`, 'error'),
      )
    } catch (erro) {
      notify(mensagemDeErro(erro, 'desfazer a mudança'), 'error')
    } finally {
      setDesfazendo(false)
    }
  }

  return (
    <SecaoDaPagina>
      <h3 className="text-sm font-semibold text-slate-900">Mudanças do contrato</h3>
      <ol className="mt-1 divide-y divide-slate-100">
        {mudancas.map(({ aPartirDe, muda, antes, porNome }, i) => (
          <li key={aPartirDe} className="flex flex-wrap items-start gap-x-4 gap-y-1 py-2 text-sm">
            <span className="w-24 shrink-0 font-medium text-slate-900 tabular-nums">{diaBr(aPartirDe)}</span>
            <span className="min-w-48 flex-1 text-slate-800">
              {(Object.keys(muda) as (keyof TermosDoContrato)[]).map(campo => (
                <LinhaDoTermo key={campo} campo={campo} de={antes} para={muda} />
              ))}
              {porNome && <span className="text-xs text-slate-600">por {porNome}</span>}
            </span>
            {i === 0 && pode.editar && (
              <Botao
                variante="escritorio"
                icone={<Undo2 aria-hidden size={14} />}
                disabled={desfazendo}
                onClick={() => void desfazer(guardada)}
              >
                {desfazendo ? 'Desfazendo…' : 'Desfazer'}
              </Botao>
            )}
          </li>
        ))}
      </ol>
    </SecaoDaPagina>
  )
}
