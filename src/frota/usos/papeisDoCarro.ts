/*
 * Builds two printable papers for a car as Papel objects whose body is an HTML string. One shows a
 * QR image with its link and the car's plate and model; the other is a blank inspection form to be
 * filled in by hand. The form is assembled from small helpers that return markup: boxes to tick go
 * inside labelled fields, the fields go into a four-column grid, and the item table sits beside
 * the damage legend. Nothing here keeps state, and the caller supplies the brand and the time of
 * issue.
 */
import { assinaturasDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import type { Papel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { letraMiuda } from '@/data/papel/tabelaDeRegistros'
import { enderecoNoSite } from '@/data/texto/site'
import { folhaDoDesenho } from '../desenho/folha'
import { NIVEIS_DO_TANQUE } from '../regras/nivelDoTanque'
import { ITENS_DO_VEICULO, ITENS_PADRAO, TIPOS_DE_AVARIA } from '../regras/partesDoVeiculo'
import type { Veiculo } from '../tipos'
import { enderecoDaVistoriaDoCarro } from '../vistoriar/endereco'

/**
 * Turns the car's inspection path into a full site address, so that a phone camera can open it
 * from outside the app.
 */
export const linkDoCarro = (veiculoId: string): string => enderecoNoSite(enderecoDaVistoriaDoCarro(veiculoId))

/**
 * The caller supplies both the image and the link printed under it. They are not compared here, so
 * both must be made from the same car.
 */
interface PedidoDoQr extends Pick<Veiculo, 'placa' | 'modelo'> {
  /**
   * Goes straight into the image's src after escaping, so it has to be something an img can load.
   */
  qr: string
  link: string
  marca: MarcaDoPapel
  emitidoEm: string
}

/**
 * Image source, plate and model are escaped because they land inside markup. The pixelated
 * rendering keeps the edges of the QR squares sharp when the image is scaled to 260 by 260.
 */
export function papelDoQrDoCarro({ qr, link, placa, modelo, marca, emitidoEm }: PedidoDoQr): Papel {
  return {
    relatorio: 'frota-qr-veiculo',
    titulo: 'QR do carro',
    identificacao: placa,
    tituloJanela: `QR do carro ${placa}`,
    densidade: 'compacta',
    marca,
    emitidoEm,
    corpo: `<div style="text-align:center">
<p>Aponte a câmera do celular (ou toque em &quot;Ler o QR do carro&quot; no aplicativo)</p>
<img src="${escaparHtml(qr)}" alt="QR do carro ${escaparHtml(placa)}" width="260" height="260" style="image-rendering:pixelated"/>
<p style="font-size:30pt;font-weight:800;letter-spacing:.12em">${escaparHtml(placa)}</p>
<p>${escaparHtml(modelo)}</p>
<p><b>Retirar ou devolver este carro</b></p>
<p>Abre a vistoria deste carro: a retirada se ele está livre, a devolução se está com você.</p>
${letraMiuda(link)}</div>`,
    rodape: 'Cole perto da porta do motorista. O QR só abre carro do cadastro desta empresa.',
  }
}

const CAIXA =
  '<span style="display:inline-block;width:3.2mm;height:3.2mm;margin-right:1mm;border:.3mm solid #334155;vertical-align:-.5mm"></span>'

/**
 * Labels go into the markup as they come, so pass fixed text, as the callers here do. An empty
 * list gives an empty string, which leaves a plain line to write on.
 */
const caixas = (rotulos: readonly string[]): string =>
  rotulos.map(rotulo => `<span style="margin-right:4mm;white-space:nowrap">${CAIXA}${rotulo}</span>`).join('')

/** Um rótulo miúdo sobre a linha em que se escreve. */
const campoAMao = (rotulo: string, opcoes: readonly string[] = [], colunas = 1): string =>
  `<div style="grid-column:span ${colunas}">${letraMiuda(rotulo)}<div style="min-height:6mm;padding-top:1mm;border-bottom:.25mm solid #94a3b8">${caixas(opcoes)}</div></div>`

const LIMPO_OU_SUJO = ['Limpo', 'Sujo']

/**
 * One ruled line for handwriting. The notes section joins two of them, so more room means
 * repeating it there.
 */
const pauta = '<div style="height:7mm;border-bottom:.25mm solid #94a3b8"></div>'

function itensELetras(): string {
  // The same empty cell is used twice in each row, once under 'No veículo' and once under 'Falta'.
  const caixaVazia = `<td class="cen">${CAIXA}</td>`
  const itens = tabelaDoPapel(
    [
      { cabecalho: 'Item obrigatório' },
      { cabecalho: 'No veículo', alinhamento: 'centro' },
      { cabecalho: 'Falta', alinhamento: 'centro' },
    ],
    ITENS_PADRAO.map(id => `<tr><td>${ITENS_DO_VEICULO[id]}</td>${caixaVazia}${caixaVazia}</tr>`),
  )
  // Letters follow the order of TIPOS_DE_AVARIA: index 0 gives A, index 1 gives B. Reordering that
  // table changes what a letter means, and forms already printed would then be read with the wrong
  // legend.
  const letras = Object.values(TIPOS_DE_AVARIA).map(
    (rotulo, i) => `<div><b>${String.fromCharCode(65 + i)}</b> ${rotulo}</div>`,
  )
  return `<div style="display:grid;grid-template-columns:1.6fr 1fr;gap:6mm">${itens}<div>${letras.join('')}</div></div>`
}

export function fichaDeVistoriaEmBranco({ marca, emitidoEm }: { marca: MarcaDoPapel; emitidoEm: string }): Papel {
  // The spans fill the four columns exactly: 2+1+1 for type, date and time, then four single
  // fields, then 2+1+1 for fuel and the two cleaning fields. A new field or a wider span shifts
  // whatever follows it.
  const campos = [
    campoAMao('Tipo', ['Retirada', 'Devolução'], 2),
    campoAMao('Data'),
    campoAMao('Hora'),
    campoAMao('Placa'),
    campoAMao('Modelo'),
    campoAMao('Quilometragem (km)'),
    campoAMao('Motorista'),
    campoAMao(
      'Combustível',
      NIVEIS_DO_TANQUE.map(({ rotulo }) => rotulo),
      2,
    ),
    campoAMao('Limpeza por dentro', LIMPO_OU_SUJO),
    campoAMao('Limpeza por fora', LIMPO_OU_SUJO),
  ]
  // The const assertion keeps each entry a pair, so the destructuring further down gets a name and
  // a declaration. No signer's name or drawing is passed, just the text for an empty signature
  // space.
  const quem = [
    ['Quem entregou o veículo', 'Entreguei o veículo nas condições marcadas nesta ficha.'],
    ['Quem recebeu o veículo', 'Recebi o veículo nas condições marcadas nesta ficha.'],
  ] as const
  return {
    relatorio: 'vistoria-veiculo-ficha',
    titulo: 'Ficha de vistoria de veículo',
    identificacao: 'Nº ________',
    tituloJanela: 'Ficha de vistoria de veículo',
    densidade: 'compacta',
    marca,
    emitidoEm,
    corpo: [
      secaoDoPapel(
        'O veículo',
        `<div style="display:grid;grid-template-columns:repeat(4,1fr);gap:2mm 4mm">${campos.join('')}</div>`,
      ),
      secaoDoPapel(
        'Estado do veículo',
        `<div style="max-width:118mm;margin:0 auto">${folhaDoDesenho({ emBranco: true })}</div>${letraMiuda('Escreva a letra da avaria em cima da parte e faça um círculo em volta. Parte sem marca = sem avaria.')}`,
      ),
      secaoDoPapel('Itens e legenda das avarias', itensELetras()),
      secaoDoPapel('Observações', pauta + pauta),
      secaoDoPapel(
        'Quem entregou e quem recebeu',
        assinaturasDoPapel(
          quem.map(([nome, declaracao]) => ({
            rotuloVazio: nome,
            dicaVazio: 'nome, assinatura, data e hora',
            declaracao,
          })),
        ),
      ),
    ].join(''),
    rodape:
      'Depois de assinada, registre esta ficha no sistema (Vistoria de Veículos) ou guarde-a com o documento do veículo.',
  }
}
