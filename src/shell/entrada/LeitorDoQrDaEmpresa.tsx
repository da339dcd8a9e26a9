import { LeitorQR } from '@/data/aparelho/LeitorQR'
import { enderecoPublicoDoSistema } from '@/sessao/ajustes'
import { empresaDoQr } from './codigoDaEmpresa'

interface Props {
  aoLer: (empresa: string) => void
  aoFechar: () => void
}

const ler = (texto: string) => empresaDoQr(texto, enderecoPublicoDoSistema())

/** Cobre a tela com a câmera até achar o código de uma empresa. */
export const LeitorDoQrDaEmpresa = ({ aoLer, aoFechar }: Props) => (
  <LeitorQR
    titulo="Aponte para o QR da empresa"
    serve={texto => ler(texto) !== null}
    aoLer={texto => aoLer(ler(texto)!)}
    aoFechar={aoFechar}
  />
)
