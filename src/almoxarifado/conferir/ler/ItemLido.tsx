/*
 * Shows one stock item named by a code and lets the person act on it on the spot. The buttons come
 * from DOCUMENTOS, filtered by the actor's permissions and by whether the item is active. Pressing
 * one stores its tipo, which mounts NovoDocumento with a first line already filled in for this
 * item and size. Saving and queueing both end in terminar, which unmounts the form and leaves a
 * message above the card; closing the form only clears tipo.
 */
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import type { CadastroDoAlmox } from '../../dados/useCadastroDoAlmox'
import { CartaoDoItemAlmox } from '../../itens/CartaoDoItemAlmox'
import { linhaNova } from '../../movimentar/carrinho'
import { NovoDocumento } from '../../movimentar/NovoDocumento'
import { tituloDoDocumento } from '../../saldos/textosDoDocumento'
import type { ItemDoAlmoxarifado } from '../../tiposDoMaterial'
import { ContarAqui, useContagensEmCurso } from './ContarAqui'

/** O que se faz de pé, diante da prateleira ou de quem recebe. */
const DOCUMENTOS = [
  { tipo: 'saida', rotulo: 'Entregar', permissao: 'almoxEntregar' },
  { tipo: 'devolucao', rotulo: 'Receber de volta', permissao: 'almoxEntregar' },
  { tipo: 'entrada', rotulo: 'Dar entrada', permissao: 'almoxReceber' },
] as const

interface Props {
  item: ItemDoAlmoxarifado
  /**
   * Null when the code named the item but no size. The same value goes to the card, to the count
   * button and to the first line of the document.
   */
  tamanho: string | null
  cadastro: CadastroDoAlmox
  aoFechar: () => void
}

export function ItemLido({ item, tamanho, cadastro, aoFechar }: Props) {
  const { ator } = useAuth()
  // Holds the choice and also decides whether the form is mounted: null means no form.
  const [tipo, setTipo] = useState<(typeof DOCUMENTOS)[number]['tipo'] | null>(null)
  // Stays on screen until the next document ends, even if another form is opened and closed in
  // between.
  const [recado, setRecado] = useState<{ texto: string; semRede: boolean } | null>(null)
  const { saldos, tamanhosPorPessoa } = cadastro
  // Um item desativado já não sai nem entra, mas quem o tem ainda o devolve.
  const oferecidos = DOCUMENTOS.filter(
    documento =>
      ator && atorPode(ator, documento.permissao) && (item.ativo !== false || documento.tipo === 'devolucao'),
  )

  // Counting hangs on the permission to hand out, so someone who holds only almoxReceber sees no
  // count button, and semSaldo stays false for them.
  const conta = !!ator && atorPode(ator, 'almoxEntregar')
  // Compares the item alone, not the size: a count in progress with a line for size 40 also turns
  // this on when size 41 was read.
  const emContagem = useContagensEmCurso().some(({ linhas }) => linhas.some(({ itemId }) => itemId === item.id))

  function terminar(texto: string, semRede: boolean) {
    setTipo(null)
    setRecado({ texto, semRede })
  }

  return (
    <Cartao className="flex flex-col gap-4">
      {recado && (
        <Aviso gravidade={recado.semRede ? 'atencao' : 'certo'} papel="status">
          {recado.texto}
        </Aviso>
      )}
      <CartaoDoItemAlmox
        item={item}
        cadastro={cadastro}
        tamanho={tamanho}
        semSaldo={conta && emContagem}
        acoes={
          <>
            {oferecidos.map(documento => (
              <Botao
                key={documento.tipo}
                variante={documento.tipo === 'saida' ? 'primario' : 'secundario'}
                className="min-h-11"
                onClick={() => setTipo(documento.tipo)}
              >
                {documento.rotulo}
              </Botao>
            ))}
            {conta && <ContarAqui item={item} tamanho={tamanho} />}
          </>
        }
      />
      <Botao variante="secundario" className="min-h-11 self-start" onClick={aoFechar}>
        Ler outro código
      </Botao>
      {tipo && (
        <NovoDocumento
          tipo={tipo}
          cadastro={cadastro}
          inicio={{
            linhas: [linhaNova(item, tamanho, 1, { tipo, destino: null, hoje: hoje(), saldos, tamanhosPorPessoa })],
          }}
          aoFechar={() => setTipo(null)}
          aoGravar={documento => {
            // paraConferir may be absent, and the empty default keeps the spread working. With
            // number 12 and one extra sentence, the message is the title, "12 gravado." and that
            // sentence, joined by spaces.
            const { numero, paraConferir = [] } = documento
            terminar([`${tituloDoDocumento(documento)} ${numero} gravado.`, ...paraConferir].join(' '), false)
          }}
          aoFicarNaFila={rotulo =>
            terminar(`${rotulo}. Ficou no aparelho e sai sozinho quando a internet voltar.`, true)
          }
        />
      )}
    </Cartao>
  )
}
