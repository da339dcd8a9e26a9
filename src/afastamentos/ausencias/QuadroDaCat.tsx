import { hoje } from '@/data/calendario/fuso'
import { AUSENCIAS } from '@/data/gravacao/ausencias'
import { updateItem } from '@/data/gravacao/itens'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { useParametrosDP } from '@/folha/parametros'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { prazosDaCat } from './prazosDaCat'

const APARENCIA = {
  atrasada: ['impede', 'font-semibold'],
  'no-prazo': ['atencao', ''],
  emitida: ['info', 'text-slate-600'],
} as const

export function QuadroDaCat({ primeiroDia, podeEditar }: { primeiroDia: Ausencia; podeEditar: boolean }) {
  const notify = useToast()
  const { feriadosExtras } = useParametrosDP().config
  const { id, funcionarioId, data: de, catEmitidaEm = '' } = primeiroDia
  const [prazo] = prazosDaCat({ acidentes: [{ funcionarioId, de, catEmitidaEm }], hoje: hoje(), feriadosExtras })
  if (!prazo) return null
  const [gravidade, letra] = APARENCIA[prazo.situacao]

  async function gravar(dia: string) {
    if (dia === catEmitidaEm) return
    await updateItem(AUSENCIAS, id, { catEmitidaEm: dia }).catch(erro =>
      notify(mensagemDeErro(erro, 'gravar a data da CAT'), 'error'),
    )
  }

  return (
    <Aviso gravidade={gravidade}>
      <p className={letra}>{prazo.oQue}</p>
      {prazo.situacao !== 'emitida' && <p title={prazo.base}>{prazo.comoResolver}</p>}
      {podeEditar && (
        <div className="mt-2 w-48" data-sem-aviso>
          <CampoForm label="CAT emitida em">
            <CampoData value={catEmitidaEm} aoCompletar={gravar} />
          </CampoForm>
        </div>
      )}
    </Aviso>
  )
}
