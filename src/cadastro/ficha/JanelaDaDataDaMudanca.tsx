/*
 * Moves the most recent contract change to another date. The form starts from the dates of
 * `ultima`; on saving, `trocarDataDaMudanca` either refuses with a sentence for the window or
 * returns the whole new list, which `gravarAgora` stores. Only after a successful write does the
 * window close and the eSocial draft tied to the old date get discarded.
 */
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Janela } from '@/data/ui/janelas/Janela'
import { trocarDataDaMudanca } from '../contrato/registrarMudanca'
import { MOTIVOS_DA_MUDANCA } from '../contrato/termos'
import { type MudancaLida, mexeEm } from '../contrato/vigenciaContratual'
import { descartarRascunhoDaMudanca } from '../esocial/descartarRascunhoDaMudanca'
import type { Funcionario } from '../tipos'
import { type Datas, DatasDaMudanca } from './DatasDaMudanca'
import type { FichaAberta } from './tipos'

interface Props {
  guardada: Funcionario
  ultima: MudancaLida
  gravarAgora: FichaAberta['gravarAgora']
  aoFechar: () => void
}

export function JanelaDaDataDaMudanca({ guardada, ultima, gravarAgora, aoFechar }: Props) {
  const notify = useToast()
  const [datas, setDatas] = useState<Datas>({ aPartirDe: ultima.aPartirDe, dtEf: ultima.dtEf ?? '' })
  const [erro, setErro] = useState('')
  const { gravar, gravando: salvando } = useGravacao({ mostrarErro: setErro })
  // Both conditions must hold for the retroactive date to be offered: the change touches the
  // salary and its motive accepts one. A change that already carries `dtEf` shows the field
  // anyway, so the stored date stays in view.
  const aceitaEfeito = mexeEm(ultima, 'salarioCentavos') && MOTIVOS_DA_MUDANCA[ultima.motivo].aceitaDtEf

  async function salvar() {
    const troca = trocarDataDaMudanca(guardada, datas.aPartirDe, datas.dtEf, hoje())
    // A refusal stops here: the sentence goes to the alert and nothing is written.
    if (!troca.ok) return setErro(troca.erro)
    const trocou = await gravar(async () => {
      await gravarAgora({ vigenciasContratuais: troca.lista }, `A mudança vale a partir de ${diaBr(datas.aPartirDe)}.`)
      return ''
    }, 'trocar a data')
    if (!trocou) return
    aoFechar()
    // The draft is looked up by the date the change had before the swap, not the new one. Changing
    // only `dtEf` leaves `aPartirDe` equal, and the draft is kept.
    if (datas.aPartirDe !== ultima.aPartirDe) await descartarRascunhoDaMudanca(guardada.id, ultima.aPartirDe, notify)
  }

  return (
    <Janela
      open
      title="Trocar a data da mudança"
      aoFechar={aoFechar}
      principal={{ rotulo: 'Trocar a data', gravando: salvando, aoClicar: salvar }}
    >
      <div className="flex flex-col gap-4">
        <DatasDaMudanca
          datas={datas}
          comEfeitoRetroativo={aceitaEfeito || !!ultima.dtEf}
          mudar={novas => setDatas(atuais => ({ ...atuais, ...novas }))}
        />
        {erro && (
          <Aviso gravidade="impede" papel="alert">
            {erro}
          </Aviso>
        )}
      </div>
    </Janela>
  )
}
