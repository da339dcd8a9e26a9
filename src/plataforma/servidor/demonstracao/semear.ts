import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { rotaDoArquivo } from '@nuvem/comum/rotas'
import { type DadosCrus, MarcaDeEscrita } from '@nuvem/comum/valores'
import type { Casa } from '@nuvem/servidor/funcoes/funcao'
import type { Dia } from '@/data/calendario/dias'
import { chavesDoRegistro, colecaoDasReservas, idDaReserva, registroDaReserva } from '@/data/chaves/catalogo'
import type { Acervo, DocumentoDeExemplo, ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { pdfDeExemplo } from '@/data/demonstracao/pdf'
import { reservarIdsDoAmbiente } from '@/ponto/aparelhos/servidor/pareamentos'

const ARQUIVOS = import.meta.glob<{ parte: ParteDaDemonstracao }>('/src/*/**/demonstracao.ts')
const DOCUMENTOS_POR_COMMIT = 500

type Partes = Record<string, ParteDaDemonstracao>

async function carregarPartes(): Promise<Partes> {
  const partes: Partes = {}
  for (const [arquivo, carregar] of Object.entries(ARQUIVOS))
    partes[arquivo.slice('/src/'.length, -'/demonstracao.ts'.length)] = (await carregar()).parte
  return partes
}

/** As salas na ordem em que uma pode ler o que a outra escreveu. */
export function emOrdem(partes: Partes): string[] {
  const ordem: string[] = []
  const visitar = (sala: string, caminho: readonly string[]): void => {
    if (ordem.includes(sala)) return
    if (caminho.includes(sala)) throw new Error(`Partes em círculo: ${[...caminho, sala].join(' → ')}.`)
    if (!partes[sala]) throw new Error(`A parte "${caminho.at(-1)}" depende de "${sala}", que não existe.`)
    for (const anterior of partes[sala].depoisDe ?? []) visitar(anterior, [...caminho, sala])
    ordem.push(sala)
  }
  for (const sala of Object.keys(partes).sort()) visitar(sala, [])
  return ordem
}

/** Os documentos de todas as salas; uma sala pode completar os campos de um documento de outra. */
export async function gerarDemonstracao(hoje: Dia): Promise<Map<string, DocumentoDeExemplo[]>> {
  const partes = await carregarPartes()
  const guardados = new Map<string, Map<string, DadosCrus>>()
  const acervo: Acervo = <T extends { id: string }>(colecao: string) =>
    [...(guardados.get(colecao) ?? [])].map(([id, dados]) => ({ ...dados, id }) as T)
  const porSala = new Map<string, DocumentoDeExemplo[]>()
  for (const sala of emOrdem(partes)) {
    const documentos = partes[sala]!.gerar(hoje, acervo)
    for (const { colecao, id, dados } of documentos) {
      const daColecao = guardados.get(colecao) ?? new Map<string, DadosCrus>()
      guardados.set(colecao, daColecao.set(id, { ...daColecao.get(id), ...dados }))
    }
    porSala.set(sala, documentos)
  }
  return porSala
}

/** Os campos com que a página também guarda o arquivo de um registro. */
async function guardarArquivo(
  { arquivos }: Pick<Casa, 'arquivos'>,
  ambiente: string,
  arquivo: DocumentoDeExemplo['arquivo'],
): Promise<object> {
  if (!arquivo) return {}
  const bytes = arquivo.soTexto ? Buffer.from(arquivo.linhas.join('\n')) : pdfDeExemplo(arquivo.linhas)
  const { caminho, tamanho, tipo } = await arquivos.guardar({ caminho: `orgs/${ambiente}/${arquivo.caminho}`, bytes })
  if (arquivo.soTexto) return { arquivoPath: caminho, arquivoUrl: rotaDoArquivo(caminho) }
  if (arquivo.campo) return { [arquivo.campo]: rotaDoArquivo(caminho) }
  return { caminho, arquivoUrl: rotaDoArquivo(caminho), tamanhoBytes: tamanho, contentType: tipo }
}

/** O número do contrato é o sistema que escolhe: sem a reserva, quem só vê uma empresa receberia o de outra. */
const reservasDosNumeros = (documentos: readonly DocumentoDeExemplo[], ambiente: string, hoje: Dia) =>
  documentos
    .filter(({ colecao }) => colecao === 'contratos')
    .flatMap(({ colecao, id, dados }) =>
      chavesDoRegistro(colecao, dados).map(
        ({ especie, valor }): DocumentoDeExemplo => ({
          colecao: colecaoDasReservas(colecao),
          id: idDaReserva(ambiente, especie.tipo, valor),
          dados: registroDaReserva(colecao, especie, id, hoje),
        }),
      ),
    )

const AGORA = new MarcaDeEscrita({ $m: 'hora' })

/** Grava os dados de exemplo num ambiente; repetida, traz os mesmos documentos para o dia de hoje. */
export async function semearDemonstracao(
  casa: Pick<Casa, 'banco' | 'arquivos'>,
  ambiente: string,
  hoje: Dia,
  modulo?: string,
): Promise<{ modulos: { modulo: string; documentos: number }[]; total: number }> {
  const modulos: { modulo: string; documentos: number }[] = []
  // A parte que só completa o registro de outra não lhe muda o dia em que nasceu.
  const nascimentos = new Map<string, unknown>()
  for (const [sala, gerados] of await gerarDemonstracao(hoje)) {
    for (const { colecao, id, dados } of gerados)
      if (dados.criadoEm) nascimentos.set(`${colecao}/${id}`, dados.criadoEm)
    if (modulo && modulo !== sala) continue
    const documentos = [...gerados, ...reservasDosNumeros(gerados, ambiente, hoje)]
    for (let i = 0; i < documentos.length; i += DOCUMENTOS_POR_COMMIT) {
      const lote = casa.banco.lote()
      for (const { colecao, id, dados, arquivo } of documentos.slice(i, i + DOCUMENTOS_POR_COMMIT))
        lote.mesclar(`${caminhoDaColecao(ambiente, colecao)}/${id}`, {
          ...dados,
          ...(await guardarArquivo(casa, ambiente, arquivo)),
          demo: true,
          criadoEm: dados.criadoEm ?? nascimentos.get(`${colecao}/${id}`) ?? AGORA,
          atualizadoEm: dados.atualizadoEm ?? AGORA,
        })
      await casa.banco.semGatilhos().escrever(lote)
    }
    modulos.push({ modulo: sala, documentos: gerados.length })
  }
  await reservarIdsDoAmbiente(casa.banco.semGatilhos(), ambiente)
  return { modulos, total: modulos.reduce((soma, m) => soma + m.documentos, 0) }
}
