import { LeitorQR } from '@/data/aparelho/LeitorQR'
import { enderecoPublicoDoSistema } from '@/sessao/ajustes'
import { empresaDoQr } from './codigoDaEmpresa'

interface Props {
  onLido: (empresa: string) => void
  onFechar: () => void
}

const ler = (texto: string) => empresaDoQr(texto, enderecoPublicoDoSistema())

/** Cobre a tela com a câmera até achar o código de uma empresa. */
export const LeitorDoQrDaEmpresa = ({ onLido, onFechar }: Props) => (
  <LeitorQR
    titulo="Aponte para o QR da empresa"
    serve={texto => ler(texto) !== null}
    onLido={texto => onLido(ler(texto)!)}
    onFechar={onFechar}
  />
)
