/*
 * Puts the request inbox under a title whose button opens the new request form. Which request is
 * selected lives in the URL, while whether the form is open is local state. Someone who
 * administers the whole company gets the wider scope, and others get their own requests.
 */
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { Botao } from '@/data/ui/pagina/Botao'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { administraAEmpresaToda } from '@/sessao/permissoes/alcance'
import { CaixaDePedidos } from './CaixaDePedidos'
import { NovoPedido } from './NovoPedido'

export function SuportePage() {
  const { ator } = useAuth()
  // The pedido parameter hides the title on screens below the lg width, and receives the new id
  // once a request has been sent.
  const [parametros, trocar] = useParametrosDaUrl()
  // The form is mounted only while this is true, so each opening starts with empty fields and a
  // new key.
  const [novo, setNovo] = useState(false)
  return (
    <Pagina>
      <div className={parametros.has('pedido') ? 'max-lg:hidden' : undefined}>
        <TituloDaPagina
          subtitulo="Fale com quem cuida do sistema. As respostas chegam aqui, e o botão de ajuda avisa."
          acoes={
            <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setNovo(true)}>
              Novo pedido
            </Botao>
          }
        />
      </div>
      <CaixaDePedidos
        escopo={administraAEmpresaToda(ator) ? 'ambiente' : 'meus'}
        semNenhum={
          <Vazio titulo="Nenhum pedido ainda" dica="Algo não funciona, ou ficou uma dúvida? Abra um novo pedido." />
        }
      />
      {novo && <NovoPedido aoFechar={() => setNovo(false)} aoAbrir={pedido => trocar(comParametros({ pedido }))} />}
    </Pagina>
  )
}
