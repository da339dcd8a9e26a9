const seguro = (segmento: string): string => segmento.replace(/[^\w-]/g, '').slice(0, 80)

/** `uid` é de quem tirou a foto. O nome leva o momento: um caminho nunca serve a duas fotos. */
export const caminhoDaFoto = (orgId: string, pasta: string, uid: string, registroId: string, nome: string): string =>
  ['orgs', seguro(orgId), pasta, seguro(uid), seguro(registroId), `${seguro(nome)}.jpg`].join('/')

export const fotoEhDe =
  (pasta: string) =>
  (caminho: string, autorUid: string, registroId: string): boolean => {
    const [raiz, , dela, uid, id, nome, ...resto] = caminho.split('/')
    return (
      raiz === 'orgs' &&
      dela === pasta &&
      uid === autorUid &&
      id === registroId &&
      !!nome?.endsWith('.jpg') &&
      !resto.length
    )
  }
