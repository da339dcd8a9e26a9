/*
 * Lays out an invoice or a service term as sheets for a PDF: a title, a footer, a QR where there
 * is one, and blocks in reading order. Nothing is fetched or stored here; the content comes from
 * the arguments and fixed labels. Both layouts spread small lists of blocks into one, which is how
 * a row or a whole section drops out when it has nothing to show.
 */
import { diaBr } from '@/data/calendario/textos'
import type { Bloco, Folhas } from '@/data/pdf/servidor/escreverFolhas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { formatarCnpj } from '@/data/texto/documento'
import { horaCurta } from '../../termo/assinaturaDaEmpresa'
import type { TermoDoEvento } from '../../termo/dadosDoTermo'
import type { FaturaDeEvento } from '../../tiposDaNoite'
import { saldoDaFaturaDeEvento, valorPorExtensoDaFatura } from '../fatura'
import { descontoAoReceber } from '../faturaDeEventoComoFatura'
import { pixDaFatura } from '../pixDaFatura'
import type { FaturaParaMandar } from './faturaNaMesa'

const LADO_DO_PIX = 110
/**
 * Statuses not listed here add nothing to the title, which then carries the number alone.
 */
const FIM: Partial<Record<FaturaDeEvento['status'], string>> = { cancelada: ' — CANCELADA', paga: ' — PAGA' }

/**
 * Gives a list, not a block, so callers can spread it: one block when there is text, none for
 * null, undefined or empty text.
 */
const par = (rotulo: string, texto: string | null | undefined): Bloco[] =>
  texto ? [{ estilo: 'par', rotulo, texto }] : []
const secao = (texto: string): Bloco => ({ estilo: 'secao', texto })

/** A fatura como vai à casa, em anexo e pela página dela. */
export function folhasDaFatura({ fatura, recebimento, comoPagar }: FaturaParaMandar): Folhas & { titulo: string } {
  // An invoice with no recorded payment counts as 0 paid, and its "Já recebido" row is then left
  // out.
  const { numero, emissor, clienteNome, descontoCentavos, acrescimoCentavos, valorPagoCentavos = 0 } = fatura
  // The same code feeds the QR and the copy-and-paste block, so the two cannot differ.
  const pix = pixDaFatura(fatura, recebimento)
  // For amounts that matter only when present: a discount of 0 gives no row, one of 1500 gives a
  // formatted row. Subtotal, total and balance go straight to par, so a zero there is still
  // formatted.
  const dinheiro = (rotulo: string, centavos: number) => par(rotulo, centavos ? formatarCentavos(centavos) : '')
  // The balance also decides on the "Como pagar" heading: it needs something left to pay and
  // either a Pix code or instructions. With a balance of 0, the instructions are dropped even if
  // configured.
  const saldo = saldoDaFaturaDeEvento(fatura)
  return {
    titulo: `Fatura ${numero} — ${clienteNome}`,
    rodape: `${emissor.nome} · Fatura ${numero} · esta fatura não substitui a nota fiscal de serviço`,
    qr: pix,
    ladoDoQr: LADO_DO_PIX,
    blocos: [
      { estilo: 'titulo', texto: `Fatura ${numero}${FIM[fatura.status] ?? ''}` },
      ...par(
        'Emitida por',
        [emissor.nome, emissor.cnpj && `CNPJ ${formatarCnpj(String(emissor.cnpj))}`].filter(Boolean).join(' · '),
      ),
      ...par('Contratante', clienteNome),
      ...par('Emissão', diaBr(fatura.dataEmissao)),
      ...par('Vencimento', diaBr(fatura.dataVencimento)),
      ...par('Total', `${formatarCentavos(fatura.totalCentavos)} (${valorPorExtensoDaFatura(fatura.totalCentavos)})`),
      secao('Eventos'),
      ...fatura.itens.flatMap(({ data, eventoNome, descricao, quantidade, unitarioCentavos, totalCentavos }) =>
        par(
          `${diaBr(data)} · ${eventoNome}`,
          `${quantidade} × ${descricao}, a ${formatarCentavos(unitarioCentavos)} = ${formatarCentavos(totalCentavos)}`,
        ),
      ),
      secao('Valor'),
      ...par('Subtotal', formatarCentavos(fatura.subtotalCentavos)),
      ...dinheiro('Desconto', descontoCentavos),
      ...dinheiro('Acréscimo', acrescimoCentavos),
      ...dinheiro('Já recebido', valorPagoCentavos),
      ...dinheiro('Desconto no pagamento', descontoAoReceber(fatura)),
      ...par('A pagar', formatarCentavos(saldo)),
      ...(saldo && (pix || comoPagar) ? [secao('Como pagar')] : []),
      ...(saldo && comoPagar ? [{ estilo: 'texto', texto: comoPagar } as const] : []),
      ...(pix
        ? ([
            { estilo: 'texto', texto: 'Pix copia e cola:' },
            { estilo: 'codigo', texto: pix },
          ] as const)
        : []),
      ...(fatura.observacao ? [secao('Observação'), { estilo: 'texto', texto: fatura.observacao } as const] : []),
    ],
  }
}

/** O termo que acompanha a fatura de quem pediu: quem trabalhou, a que horas, e quem assinou. */
export function folhasDoTermo(termo: TermoDoEvento): Folhas & { titulo: string } {
  // In each team row a justified exit wins over a recorded exit time; with neither, the exit is
  // shown as open.
  const { emissora, localNome, nomeEvento, data, equipe, assinaturaLocal, assinaturaEmpresa, hash } = termo
  // Without a signature this gives null, and par then leaves the row out. A missing name or role
  // is skipped, so a signature holding only its time still shows the day and hour.
  const assinou = (quem: { nome?: string; cargo?: string; em: string } | null) =>
    quem && [quem.nome, quem.cargo, `${diaBr(quem.em)} às ${horaCurta(quem.em)}`].filter(Boolean).join(' · ')
  // The protocol in the footer is the hash of the contracting side's signature when it has one,
  // otherwise the term's own.
  return {
    titulo: `Termo de execução de serviço — ${localNome}, ${diaBr(data)}`,
    rodape: `${emissora.nome} · Protocolo ${assinaturaLocal?.hash || hash}`,
    qr: null,
    blocos: [
      { estilo: 'titulo', texto: 'Termo de execução de serviço' },
      ...par('Local', [localNome, nomeEvento].filter(Boolean).join(' · ')),
      ...par('Data', diaBr(data)),
      secao(`Equipe que prestou o serviço (${equipe.length})`),
      ...equipe.flatMap(({ nome, funcao, entrada, saida, saidaJustificada }) =>
        par(
          nome,
          `${funcao} · entrou às ${horaCurta(entrada)} · ${saidaJustificada ? 'saída justificada' : saida ? `saiu às ${horaCurta(saida)}` : 'saída em aberto'}`,
        ),
      ),
      secao('Assinaturas'),
      ...par('Pela contratante', assinou(assinaturaLocal)),
      ...par(`Pela ${emissora.nome}`, assinou(assinaturaEmpresa)),
    ],
  }
}
