/*
 * Renders the controlled inputs of a cover request and keeps no state of its own, so each value
 * shown comes from `pedido` and each edit goes back to the parent. Most inputs send a one-field
 * patch through `mudar`. The choice of who is covered goes through `cobrir` instead, because the
 * parent then refills the reason, role and hours along with the id.
 */
import type { Dia } from '@/data/calendario/dias'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { MOTIVOS_DA_COBERTURA, type PessoaACobrir } from '../../jornada/coberturas'
import type { MotivoDaCobertura } from '../../tipos'
import { type PedidoDeCobertura, VAGA_EM_ABERTO } from './pedidoDeCobertura'

/**
 * Leaves out `vaga`, so that reason can't be picked by hand for a person; it comes only with the
 * open-vacancy choice, which locks the field.
 */
const MOTIVOS_DE_QUEM_FALTA = Object.entries(MOTIVOS_DA_COBERTURA).filter(([id]) => id !== 'vaga')

interface Props {
  pedido: PedidoDeCobertura
  mudar: (mudanca: Partial<PedidoDeCobertura>) => void
  cobrir: (cobertoId: string) => void
  aCobrir: readonly PessoaACobrir[]
  funcoes: readonly string[]
  data: Dia
}

/**
 * An empty `cobertoId` means nobody is covered, while `VAGA_EM_ABERTO` means a vacancy, so the two
 * must stay distinct. The role list adds `pedido.funcao` to `funcoes` so the current value has an
 * option even when the post doesn't foresee it. The Set removes repeats and `filter(Boolean)`
 * drops the empty role, which has its own option: two "Vigilante", one "Porteiro" and an empty
 * role give just "Vigilante" and "Porteiro".
 */
export const CamposDaCobertura = ({ pedido, mudar, cobrir, aCobrir, funcoes, data }: Props) => (
  <div className="grid grid-cols-2 gap-3 sm:grid-cols-6">
    <CampoForm label="Cobrindo" className="col-span-2 sm:col-span-4">
      <Selecao value={pedido.cobertoId} aoEscolher={cobrir}>
        <option value={VAGA_EM_ABERTO}>{MOTIVOS_DA_COBERTURA.vaga}</option>
        {aCobrir.map(({ funcionarioId, nome, porque }) => (
          <option key={funcionarioId} value={funcionarioId}>
            {porque ? `${nome} (${porque})` : nome}
          </option>
        ))}
        <option value="">Ninguém (sem contrapartida)</option>
      </Selecao>
    </CampoForm>
    <CampoForm label="Por quê" className="sm:col-span-2">
      <Selecao
        value={pedido.motivo}
        disabled={pedido.motivo === 'vaga'}
        aoEscolher={motivo => mudar({ motivo: motivo as MotivoDaCobertura })}
        opcoes={pedido.motivo === 'vaga' ? { vaga: '—' } : MOTIVOS_DE_QUEM_FALTA.map(([id, nome]) => ({ id, nome }))}
      />
    </CampoForm>
    <CampoForm label="Função" className="sm:col-span-2">
      <Selecao
        value={pedido.funcao}
        aoEscolher={funcao => mudar({ funcao })}
        opcoes={[...new Set([...funcoes, pedido.funcao])].filter(Boolean)}
      >
        <option value="">O cargo de quem vai</option>
      </Selecao>
    </CampoForm>
    <CampoForm label="Entrada">
      <CampoHora value={pedido.entrada} aoMudar={entrada => mudar({ entrada })} />
    </CampoForm>
    <CampoForm label="Saída">
      <CampoHora value={pedido.saida} aoMudar={saida => mudar({ saida })} />
    </CampoForm>
    <CampoForm label="Repetir até" className="col-span-2">
      <CampoData value={pedido.ate} min={data} aoMudar={ate => mudar({ ate })} placeholder="só neste dia" />
    </CampoForm>
  </div>
)
