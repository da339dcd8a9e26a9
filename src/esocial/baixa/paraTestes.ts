/** Um evento que outro sistema mandou, só com o que a leitura usa. */
export const eventoDeOutroSistema = (raiz: string, numero: number, miolo: string, recebidoEm?: string) => ({
  xml: `<eSocial xmlns="http://www.esocial.gov.br/schema/evt/${raiz}/v_S_01_03_00"><${raiz} Id="ID11122233300000020260302100000${String(numero).padStart(5, '0')}">${miolo}</${raiz}></eSocial>`,
  recibo: `1.1.${numero}`,
  recebidoEm,
})

/**
 * Only the CPF varies: the number is always 1, so two of these share the same Id and the receipt
 * 1.1.1. Street type and street name come in separate tags, and there is no arrival time.
 */
export const admissaoDeOutroSistema = (cpf: string) =>
  eventoDeOutroSistema(
    'evtAdmissao',
    1,
    `<trabalhador><cpfTrab>${cpf}</cpfTrab><nmTrab>ANA BEATRIZ DE LIMA</nmTrab><estCiv>2</estCiv><endereco><brasil><tpLograd>R</tpLograd><dscLograd>DAS FLORES</dscLograd></brasil></endereco></trabalhador><vinculo><matricula>A-7</matricula><dtAdm>2026-11-16</dtAdm></vinculo>`,
  )
