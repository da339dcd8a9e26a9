/*
 * Joins the provider, the shell and the current screen, and gives each way out its own message.
 * Losing access swaps the whole tree for PortalFechado, while a block or an idle timeout goes
 * through sairCom to the entry screen.
 */
import { useState } from 'react'
import { CascaDoPortal } from './CascaDoPortal'
import type { FonteDoPortal } from './fonteDoPortal'
import { PortalFechado } from './PortalFechado'
import { type DestinoNoPortal, ProvedorDoPortal } from './ProvedorDoPortal'
import { memoriaVazia } from './parteDoPortal'
import { TelaAtual } from './TelaAtual'

const BLOQUEADO = 'O acesso foi bloqueado. Para voltar, fale com o RH: ele libera o seu acesso de novo.'
const PARADO = 'O portal saiu sozinho porque ficou parado. Entre de novo para continuar.'

interface Props extends DestinoNoPortal {
  fonte: FonteDoPortal
  empresaId: string | null
  compartilhado: boolean
  conferirAcesso: number
  /** Sai, deixando esta frase na tela de entrada. */
  sairCom: (recado: string) => void
  pedirSaida: () => void
}

/** As saídas do portal, e o que cada uma deixa dito. */
export function PortalComSaidas({ empresaId, sairCom, pedirSaida, ...resto }: Props) {
  // Held above the provider, so the same memory object survives when "try again" mounts the
  // provider anew.
  const [guardado] = useState(memoriaVazia)
  const [fechado, setFechado] = useState('')
  // The empty string means open; a non-empty text from perdeuAcesso closes the portal until tentar
  // clears it.
  if (fechado) return <PortalFechado texto={fechado} tentar={() => setFechado('')} sair={() => sairCom('')} />
  return (
    <ProvedorDoPortal {...resto} guardado={guardado} sair={() => sairCom(BLOQUEADO)} perdeuAcesso={setFechado}>
      <CascaDoPortal
        empresaId={empresaId}
        compartilhado={resto.compartilhado}
        aoParar={() => sairCom(PARADO)}
        pedirSaida={pedirSaida}
      >
        <TelaAtual pedirSaida={pedirSaida} />
      </CascaDoPortal>
    </ProvedorDoPortal>
  )
}
