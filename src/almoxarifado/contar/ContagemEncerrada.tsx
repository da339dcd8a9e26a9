/*
 * Shows a count that no longer takes numbers. A concluded one gets its differences, a button for
 * the printed report and one button per adjustment document, whose id goes back to the parent to
 * be opened. Any other state is presented as cancelled, with a sentence in place of the
 * differences.
 */
import { Printer } from 'lucide-react'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { podeVerValoresDoAlmox } from '../dados/podeVerValoresDoAlmox'
import type { CadastroDoAlmox } from '../dados/useCadastroDoAlmox'
import { dataHoraDoAlmox } from '../itens/textosDoItem'
import { CabecalhoDoAberto } from '../pagina/CabecalhoDoAberto'
import { nomeDoAlmoxarifado } from '../saldos/locais'
import type { ContagemDoAlmoxarifado } from '../tiposDoMaterial'
import { seloDaContagem } from './contagens'
import { custoNoCadastro, Diferencas } from './Diferencas'
import { papelDasDivergencias } from './papelDasDivergencias'
import { imprimirPapelDeLista } from './papelDeLista'

interface Props {
  contagem: ContagemDoAlmoxarifado
  cadastro: CadastroDoAlmox
  aoVoltar: () => void
  /**
   * Receives the id of an adjustment, not its number; the number is just the button's text.
   */
  aoAbrirDocumento: (id: string) => void
}

export function ContagemEncerrada({ contagem, cadastro, aoVoltar, aoAbrirDocumento }: Props) {
  const { ator } = useAuth()
  const notificar = useToast()
  // `contaram` and `ajustes` may be absent from the record. The empty defaults let the header and
  // the buttons go through them without further checks.
  const { numero, escopo, localId, estado, concluida, contaram = [], ajustes = [], linhas } = contagem
  const { itensPorId, locais } = cadastro

  // The report takes the same cost rule as the table on screen, and the permission to see values
  // is checked at the moment of printing.
  function imprimir() {
    const problema = imprimirPapelDeLista(
      papelDasDivergencias(contagem, {
        itensPorId,
        locais,
        veValores: podeVerValoresDoAlmox(ator),
        custoDoItem: custoNoCadastro(cadastro),
      }),
    )
    // `imprimirPapelDeLista` reports trouble through its return value rather than by throwing, so
    // the text has to be shown here or the click would seem to do nothing.
    if (problema) notificar(problema, 'error')
  }

  return (
    <>
      <CabecalhoDoAberto
        lista="Contagens"
        aoVoltar={aoVoltar}
        titulo={
          <>
            {numero} <Selo tom={seloDaContagem(contagem).tom}>{seloDaContagem(contagem).rotulo}</Selo>
          </>
        }
        apoio={[
          escopo,
          nomeDoAlmoxarifado(localId, locais),
          concluida && `concluída em ${dataHoraDoAlmox(concluida.em)} por ${concluida.porNome}`,
          contaram.length > 0 && `contaram ${contaram.map(({ nome }) => nome).join(', ')}`,
        ]
          .filter(Boolean)
          .join(' · ')}
      >
        {ajustes.map(ajuste => (
          <Botao key={ajuste.id} variante="escritorio" onClick={() => aoAbrirDocumento(ajuste.id)}>
            Ver {ajuste.numero}
          </Botao>
        ))}
        {estado === 'concluida' && (
          <Botao variante="secundario" icone={<Printer aria-hidden size={16} />} onClick={imprimir}>
            Relatório de divergências
          </Botao>
        )}
      </CabecalhoDoAberto>
      {estado === 'concluida' ? (
        <Diferencas linhas={linhas} cadastro={cadastro} />
      ) : (
        <p className="text-sm text-slate-600">Esta contagem foi cancelada: não mudou o estoque.</p>
      )}
    </>
  )
}
