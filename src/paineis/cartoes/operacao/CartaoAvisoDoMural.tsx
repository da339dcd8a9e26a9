/*
 * Puts the latest notice from the board on the panel, with its title as the card title and a muted
 * line when the message is blank.
 */
import { Megaphone } from 'lucide-react'
import { paraMs } from '@/data/calendario/fuso'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'

export function CartaoAvisoDoMural() {
  const avisos = useColecaoConferida('avisos')
  const estado = estadoDasLeituras(avisos)
  if (estado.erro || estado.carregando)
    return <CartaoSemLeitura titulo="Mural de avisos" icone={<Megaphone />} leitura={estado} />
  // Newest first, and just the first is kept. A notice without a readable date counts as 0 and
  // loses to dated ones. toSorted works on a copy, leaving the array from the reading untouched.
  const [aviso] = avisos.data.toSorted((a, b) => (paraMs(b.criadoEm) ?? 0) - (paraMs(a.criadoEm) ?? 0))
  if (!aviso) return null
  return (
    <MolduraDoCartao titulo={aviso.titulo} icone={<Megaphone />}>
      <LinhaDoCartao>
        {aviso.mensagem?.trim() ? (
          aviso.mensagem
        ) : (
          <TextoApagado>Aviso sem texto — só o título foi preenchido no Mural.</TextoApagado>
        )}
      </LinhaDoCartao>
    </MolduraDoCartao>
  )
}
